// `node --import ./scripts/resolve-sources.mjs file.ts` runs our sources as the bundler reads them: "@/" is src/,
// endings are left out, and a port's Node form comes first.
import { existsSync } from 'node:fs'
import { registerHooks } from 'node:module'

const SOURCES = new URL('../src/', import.meta.url)
const ENDINGS = ['.node.ts', '.ts', '/index.node.ts', '/index.ts']

function baseOf(specifier, parentURL) {
  if (specifier.startsWith('@/')) return new URL(specifier.slice(2), SOURCES)
  return specifier.startsWith('.') && parentURL?.endsWith('.ts') ? new URL(specifier, parentURL) : undefined
}

registerHooks({
  resolve(specifier, context, next) {
    const base = baseOf(specifier, context.parentURL)
    const source = base && ENDINGS.map((ending) => new URL(base + ending)).find(existsSync)
    return next(source?.href ?? specifier, context)
  },
})
