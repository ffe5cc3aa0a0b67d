/*
 * Sets up two test projects, unit tests and end-to-end flows, which share the alias, the
 * resolution order and the setup file through `extends`.
 */
import { fileURLToPath } from 'node:url'
import { defineConfig } from 'vitest/config'

const MINUTE = 60_000
/**
 * Only '1' turns this on: the unit project then also takes in `.soak.ts` files, and its limit goes
 * from 30 seconds to 30 minutes.
 */
const soaking = process.env.NIMBREL_SOAK === '1'

/**
 * `.node.ts` stands before `.ts`, so an import without an extension takes the Node variant where
 * one exists.
 */
export default defineConfig({
  resolve: {
    alias: { '@': fileURLToPath(new URL('./src', import.meta.url)) },
    extensions: ['.node.ts', '.node.tsx', '.ts', '.tsx', '.mjs', '.js', '.json'],
  },
  test: {
    setupFiles: ['scripts/test-setup.ts'],
    projects: [
      {
        extends: true,
        test: {
          name: 'unit',
          include: [`{src,host,e2e,bench,scripts}/**/*.${soaking ? '{test,soak}' : 'test'}.ts`],
          testTimeout: soaking ? 30 * MINUTE : MINUTE / 2,
        },
      },
      {
        extends: true,
        test: {
          name: 'flows',
          include: ['e2e/**/*.flow.ts'],
          testTimeout: soaking ? 30 * MINUTE : 2 * MINUTE,
          hookTimeout: MINUTE,
          expect: { poll: { timeout: 15_000 } },
        },
      },
    ],
  },
})
