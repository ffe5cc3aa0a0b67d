/*
 * Tests the lint configuration by writing small source files into a scratch project, running Biome
 * on them with copies of the real settings, and reading which rules each file breaks. The order of
 * `LAYERS` decides what the test of imports expects, and another test makes sure that no folder of
 * `src` is absent from that list.
 */
import { spawnSync } from 'node:child_process'
import { copyFileSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { expect, test } from 'vitest'
import { dataDirectory } from '@/platform/environment/data-directory.node'

/**
 * Lowest first: the position is the height. `core` at 0 may import only itself, and `app` at the
 * end may import every layer.
 */
const LAYERS =
  'core i18n platform storage models sessions context generation services runtime ui diagnostics app'.split(' ')

/** Lints `sources` as a project with our configuration, and gives the rules that each file breaks. */
function lint(project: string, sources: Record<string, string>) {
  const root = join(dataDirectory(), project)
  for (const [path, source] of Object.entries(sources)) {
    mkdirSync(dirname(join(root, path)), { recursive: true })
    writeFileSync(join(root, path), source)
  }
  for (const name of ['biome.json', 'tsconfig.json', 'package.json']) copyFileSync(name, join(root, name))
  // Without `--max-diagnostics=none` Biome stops reporting after a limit, and files past it would
  // look clean.
  const args = ['lint', 'src', '--vcs-enabled=false', '--reporter=github', '--max-diagnostics=none']
  // Biome's path is made absolute because the process runs inside the scratch project.
  const { stdout, status } = spawnSync(process.execPath, [resolve('node_modules/@biomejs/biome/bin/biome'), ...args], {
    cwd: root,
    encoding: 'utf8',
  })
  // Takes the rule and the path from `src/` on: `::error
  // title=lint/style/noRestrictedImports,file=src/core/x.ts,` gives `noRestrictedImports` and
  // `src/core/x.ts`.
  const errors = [...stdout.matchAll(/^::error title=lint\/\w+\/(\w+),file=[^,]*?(src\/[^,]+),/gm)]
  return { status, broken: (path: string) => errors.filter((error) => error[2] === path).map((error) => error[1]) }
}

test('every folder of src is a layer', () => {
  const folders = readdirSync('src', { withFileTypes: true }).filter((entry) => entry.isDirectory())
  // One way only: a layer may be listed before it has a folder.
  expect(LAYERS).toEqual(expect.arrayContaining(folders.map((folder) => folder.name)))
})

test('a layer may import those below it, and not even a type of those above', () => {
  // Each pair gives two files, one importing the layer itself and one a file deep inside it. The
  // length of the tail, 0 or 10, keeps their names apart. From `core` (0) to `ui` (10) the rule
  // must fire; from `ui` to `core`, or within one layer, nothing may.
  const pairs = LAYERS.flatMap((from, height) =>
    LAYERS.flatMap((to, other) =>
      ['', '/deep/file'].map((below) => ({
        path: `src/${from}/feature/${to}${below.length}.ts`,
        source: `import type { T } from '@/${to}${below}'\nexport type U = T\n`,
        expected: other > height ? ['noRestrictedImports'] : [],
      })),
    ),
  )
  const { status, broken } = lint('layers', Object.fromEntries(pairs.map(({ path, source }) => [path, source])))
  expect(status).toBe(1)
  for (const { path, expected } of pairs) expect(broken(path), path).toEqual(expected)
})

test('there is no way around the rule or the ports', () => {
  // Hen and egg lie in the same layer, so the rule on layers allows them; only the rule on cycles
  // can object, even though both import just types.
  const cases = [
    ['src/core/a/relative.ts', "export * from '../../ui/kit'", 'noRestrictedImports'],
    ['src/core/a/detour.ts', "export * from '@/core/../ui/kit'", 'noRestrictedImports'],
    ['src/core/a/dotted.ts', "export * from './../../ui/kit'", 'noRestrictedImports'],
    ['src/core/a/late.ts', "export const late = import('@/ui/kit')", 'noRestrictedImports'],
    ['src/ui/a/alert.ts', "import { Alert } from 'react-native'\nAlert.alert('x')", 'noRestrictedImports'],
    ['src/core/a/hen.ts', "import type { Egg } from '@/core/b/egg'\nexport type Hen = Egg[]", 'noImportCycles'],
    ['src/core/b/egg.ts', "import type { Hen } from '@/core/a/hen'\nexport type Egg = Hen[]", 'noImportCycles'],
    ['src/core/a/floating.ts', 'async function save() {}\nsave()', 'noFloatingPromises'],
    ['src/storage/a/node.ts', "export * from 'node:fs'", 'noNodejsModules'],
    ['src/models/a/request.ts', "export const answer = fetch('/')", 'noRestrictedGlobals'],
  ] as const
  const { broken } = lint('detours', Object.fromEntries(cases.map(([path, source]) => [path, source])))
  // `toContain` and not `toEqual`, so a case may break other rules besides the one it is about.
  for (const [path, , rule] of cases) expect(broken(path), path).toContain(rule)
})
