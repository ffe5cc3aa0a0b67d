/*
 * Finds a browser program, and installs one when the search comes up empty. The checks of paths
 * and the install commands go through `Machine`, so the same steps work on a pretend one. After
 * each install attempt the search runs again: what counts is whether a browser is there, not how
 * the command ended.
 */
import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { chromium } from 'playwright-core'
import { errorMessage } from '@/core/errors/error-message'
import { run, TaskError } from './run'

const COMMANDS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable', 'microsoft-edge']
const USUAL_PLACES = [
  '/usr/bin/chromium',
  '/opt/google/chrome/chrome',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Microsoft Edge.app/Contents/MacOS/Microsoft Edge',
  'C:\\Program Files\\Google\\Chrome\\Application\\chrome.exe',
  'C:\\Program Files (x86)\\Microsoft\\Edge\\Application\\msedge.exe',
]
const APT = 'apt-get update && apt-get install -y --no-install-recommends chromium fonts-liberation'
const PLAYWRIGHT = 'playwright-core install chromium'

export interface Machine {
  env: NodeJS.ProcessEnv
  isRootOnDebian: boolean
  /**
   * Handed to `find` as a bare function, so it must not rely on `this`.
   */
  isProgram(path: string): boolean
  run(command: string): Promise<unknown>
}

/**
 * Windows has no `getuid`, so the comparison is false there.
 */
const thisMachine: Machine = {
  env: process.env,
  isRootOnDebian: process.getuid?.() === 0 && existsSync('/etc/debian_version'),
  isProgram(path) {
    try {
      // A folder can pass the check for execution too, hence `isFile`. A missing path throws and
      // counts as no program.
      accessSync(path, constants.X_OK)
      return statSync(path).isFile()
    } catch {
      return false
    }
  },
  run: (command) => run(command, { DEBIAN_FRONTEND: 'noninteractive' }),
}

function onPath(command: string, { env }: Machine): string[] {
  return (env.PATH ?? '').split(delimiter).map((folder) => join(folder, command))
}

function findBrowser(machine: Machine): string | undefined {
  const named = machine.env.NIMBREL_BROWSER
  // An empty setting counts as none.
  if (!named) {
    // The first hit wins: each command is looked for in all folders of the path before the next
    // command, then come the fixed places, and Playwright's own copy is last.
    const places = [...COMMANDS.flatMap((name) => onPath(name, machine)), ...USUAL_PLACES, chromium.executablePath()]
    return places.find(machine.isProgram)
  }
  // The setting may be a path or a bare command name. If neither leads to a program, this throws
  // before any install is tried.
  const found = [named, ...onPath(named, machine)].find(machine.isProgram)
  if (!found)
    throw new TaskError(`NIMBREL_BROWSER names ${named}, which is no program: correct the setting or unset it.`)
  return found
}

/** The path of a browser for the flows; installs one if there is none. */
export async function ensureBrowser(machine = thisMachine): Promise<string> {
  let found = findBrowser(machine)
  const failures: string[] = []
  for (const command of machine.isRootOnDebian ? [APT, PLAYWRIGHT] : [PLAYWRIGHT]) {
    if (found) break
    // A failed command is only noted, so the next one still gets its turn; the notes are shown
    // only if no browser turns up.
    await machine.run(command).catch((error: unknown) => failures.push(errorMessage(error)))
    found = findBrowser(machine)
  }
  if (found) return found
  const advice =
    'No browser was found and none could be installed: install Chromium or Chrome, or set NIMBREL_BROWSER to its path.'
  throw new TaskError([...failures, advice].join('\n'))
}
