// The start of every command. It needs nothing but Node 20: it installs what is missing, and then runs
// scripts/tasks/<task>.ts on the project's own Node.
import { spawn, spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const onWindows = process.platform === 'win32'
const modules = join(root, 'node_modules')
const ownNode = join(modules, 'node', 'bin', onWindows ? 'node.exe' : 'node')
const stamp = join(modules, '.installed-lock')

function fail(sentence) {
  console.error(sentence)
  process.exit(1)
}

function install() {
  const lock = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(ownNode) && existsSync(stamp) && readFileSync(stamp, 'utf8') === lock) return
  console.log('Installing packages…')
  // npm puts the project's Node first on the path, and is about to delete it.
  const PATH = (process.env.PATH ?? '')
    .split(delimiter)
    .filter((folder) => !folder.startsWith(modules))
    .join(delimiter)
  const options = { cwd: root, stdio: 'inherit', shell: true, env: { ...process.env, PATH } }
  if (spawnSync('npm ci --include=dev --loglevel=error', options).status !== 0) {
    fail('The packages could not be installed. Mend what npm says above, and run the command again.')
  }
  if (!existsSync(ownNode)) fail('The package "node" needs its install script. Allow it in npm, and run this again.')
  writeFileSync(stamp, lock)
}

if (Number.parseInt(process.versions.node, 10) < 20) fail('Nimbrel needs Node 20 or later.')
install()

const [task, ...rest] = process.argv.slice(2)
const env = {
  ...process.env,
  PATH: join(modules, '.bin') + delimiter + process.env.PATH,
  EXPO_NO_TELEMETRY: '1',
  EXPO_OFFLINE: '1',
  // Or Expo rewrites tsconfig.json.
  EXPO_NO_TYPESCRIPT_SETUP: '1',
}
const args = ['--import', './scripts/resolve-sources.mjs', `scripts/tasks/${task}.ts`, ...rest]
const child = spawn(ownNode, args, { cwd: root, stdio: 'inherit', env })
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal))
child.on('exit', (code) => process.exit(code ?? 1))
