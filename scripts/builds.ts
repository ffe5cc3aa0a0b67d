/*
 * Runs the Expo exports, and skips the browser one when a digest of its inputs equals the one
 * stored after the last finished build.
 */
import { createHash } from 'node:crypto'
import { existsSync, globSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { run } from './run'

export const BROWSER_BUILD = 'dist/web'
const STAMP = 'dist/web.inputs'
const INPUTS = ['{src,public,assets}/**', '{app,package,package-lock,tsconfig}.json', '*.config.cjs', '.env*']

function digestOfInputs(): string {
  const digest = createHash('sha256')
  // Sorted because the digest depends on the order. The path is hashed along with the content, so
  // a renamed file counts as a change.
  for (const path of globSync(INPUTS).sort()) {
    if (statSync(path).isFile() && !/\.(test|soak|node)\.ts$/.test(path)) digest.update(path).update(readFileSync(path))
  }
  const settings = Object.entries(process.env).filter(([name]) => name.startsWith('EXPO_PUBLIC_'))
  return digest.update(JSON.stringify(settings.sort())).digest('hex')
}

/** Builds the browser app, unless the last build was made from the same sources and settings. */
export async function buildBrowserApp(): Promise<void> {
  const inputs = digestOfInputs()
  if (existsSync(BROWSER_BUILD) && existsSync(STAMP) && readFileSync(STAMP, 'utf8') === inputs) return
  // The old stamp goes before the export and the new one comes after it, so an export that throws
  // leaves none and the next call builds again.
  rmSync(STAMP, { force: true })
  await run(`expo export --platform web --output-dir ${BROWSER_BUILD}`)
  writeFileSync(STAMP, inputs)
}

export async function buildPhoneApps(): Promise<void> {
  await run('expo export --platform android --platform ios --output-dir dist/phone')
}
