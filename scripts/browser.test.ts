/*
 * Tests the search for a browser on a pretend machine, where a list of paths stands for the
 * programs on disk and a map says what each installer leaves there. Nothing is really installed,
 * and `ran` records which installers were tried.
 */
import { expect, test } from 'vitest'
import { ensureBrowser, type Machine } from './browser'

/** `installs` says which program an installer leaves, by the first word of its command. */
function machine(programs: string[], { root = false, named = '', installs = new Map<string, string>() } = {}) {
  const ran: string[] = []
  const played: Machine = {
    env: { PATH: '/home/bin', NIMBREL_BROWSER: named },
    isRootOnDebian: root,
    isProgram: (path) => programs.includes(path),
    async run(command) {
      const [installer = ''] = command.split(' ')
      // Recorded before it can fail, so failed attempts are listed too.
      ran.push(installer)
      const program = installs.get(installer)
      if (!program) throw new Error('no network')
      // This changes the array that `isProgram` reads, so the next search finds the new program.
      programs.push(program)
    },
  }
  return { played, ran }
}

test.each([
  ['the one that the setting names', '/own/browser', '/own/browser'],
  ['one on the path before the usual places', '', '/home/bin/google-chrome'],
])('takes %s, and installs nothing', async (_name, named, expected) => {
  // `/usr/bin/chromium` is there in both rows and must lose, first to the setting and then to the
  // path.
  const { played, ran } = machine(['/usr/bin/chromium', '/home/bin/google-chrome', '/own/browser'], { named })
  expect(await ensureBrowser(played)).toBe(expected)
  expect(ran).toEqual([])
})

test('a wrong setting is an error, not a reason to take another browser', async () => {
  await expect(ensureBrowser(machine(['/usr/bin/chromium'], { named: '/gone' }).played)).rejects.toThrow('/gone')
})

test("as root on Debian it installs Debian's", async () => {
  const { played, ran } = machine([], { root: true, installs: new Map([['apt-get', '/usr/bin/chromium']]) })
  expect(await ensureBrowser(played)).toBe('/usr/bin/chromium')
  expect(ran).toEqual(['apt-get'])
})

// Without root only Playwright is tried. The `\n` in the pattern checks that the installer's error
// comes on a line before the advice.
test('when nothing can be installed it says what to do', async () => {
  const { played, ran } = machine([])
  await expect(ensureBrowser(played)).rejects.toThrow(
    /no network\n.*install Chromium or Chrome, or set NIMBREL_BROWSER/,
  )
  expect(ran).toEqual(['playwright-core'])
})
