/*
 * Runs suite cases inside a browser tab while this process plays the world around it: network,
 * file picker, downloads, popups and vibration. Listeners collect what the tab does, and the
 * `take…` functions hand it over and forget it. A case in the page reaches them through one
 * exposed function that gets the name of the call and its arguments.
 */
import { readFile } from 'node:fs/promises'
import type { Download, Page } from 'playwright-core'
import { nodeSurroundings } from '@/platform/suites/surroundings.node'
import type { PlainFile, Surroundings } from '@/platform/suites/types'

function choosing(tab: Page): Surroundings['chooseInNextPicker'] {
  // Choices wait in order, one for each picker that opens. An empty choice, or none waiting,
  // cancels the picker.
  const choices: PlainFile[][] = []
  tab.on('filechooser', async (chooser) => {
    const files = (choices.shift() ?? []).map(({ text, ...file }) => ({ ...file, buffer: Buffer.from(text) }))
    await (files.length > 0 ? chooser.setFiles(files) : chooser.element().dispatchEvent('cancel'))
  })
  return async (files) => void choices.push(files)
}

/** A browser without a window never hides its pages. */
function setVisibility(visibilityState: string): void {
  // Without `configurable`, the second change of visibility would throw.
  Object.defineProperty(document, 'visibilityState', { value: visibilityState, configurable: true })
  document.dispatchEvent(new Event('visibilitychange'))
}

async function surroundingsOf(tab: Page): Promise<Surroundings> {
  const downloads: Download[] = []
  const popups: Page[] = []
  let vibrations = 0
  tab.on('download', (download) => downloads.push(download))
  // The context reports new pages whoever opened them, so tabs opened by other code in this
  // context count as popups too.
  tab.context().on('page', (popup) => popups.push(popup))
  await tab.context().grantPermissions(['clipboard-read', 'clipboard-write'])
  await tab.exposeFunction('noteVibration', () => void vibrations++)
  // This patches the current document alone; after a navigation, vibrations are no longer counted.
  await tab.evaluate('navigator.vibrate = noteVibration')
  return {
    echoOrigins: nodeSurroundings.echoOrigins,
    setOnline: (online) => tab.context().setOffline(!online),
    setForeground: (foreground) => tab.evaluate(setVisibility, foreground ? 'visible' : 'hidden'),
    chooseInNextPicker: choosing(tab),
    takeSharedFiles: () =>
      Promise.all(
        downloads.splice(0).map(async (download) => ({
          name: download.suggestedFilename(),
          text: await readFile(await download.path(), 'utf8'),
        })),
      ),
    takeOpenedLinks: () =>
      Promise.all(
        popups.splice(0).map(async (popup) => {
          // A popup can still be at `about:blank` when it is reported.
          await popup.waitForURL(/^http/)
          await popup.close()
          return popup.url()
        }),
      ),
    async takeHapticCount() {
      const count = vibrations
      vibrations = 0
      return count
    },
  }
}

/** Gives a function that runs one case of a suite inside the tab, with this process playing its surroundings. */
export async function suiteRunner(tab: Page): Promise<(suite: string, name: string) => Promise<void>> {
  // Call this once per tab: a name can't be exposed twice.
  const surroundings = await surroundingsOf(tab)
  await tab.exposeFunction('callSurroundings', (call: keyof Surroundings, args: unknown[]) =>
    Reflect.apply(surroundings[call], surroundings, args),
  )
  return (suite, name) =>
    tab.evaluate(
      async ({ suite, name, calls }) => {
        const callOut = Reflect.get(globalThis, 'callSurroundings')
        const remote = Object.fromEntries(calls.map((call) => [call, (...args: unknown[]) => callOut(call, args)]))
        const run = nimbrelProbes.suites[suite]?.[name]
        if (!run) throw new Error('The browser build has no such case')
        await run(remote as unknown as Surroundings)
      },
      { suite, name, calls: Object.keys(surroundings) },
    )
}
