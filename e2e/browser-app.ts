import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { type BrowserContext, chromium, type Page } from 'playwright-core'
import type { Probes } from '@/diagnostics/probes/probes'
import { builtApp } from '../host/built-app'
import { type Host, startHost } from '../host/server'
import { ensureBrowser } from '../scripts/browser'
import { BROWSER_BUILD } from '../scripts/builds'

declare global {
  /** In the page, inside `evaluate`. */
  var nimbrelProbes: Probes
}

export const SMALL_PHONE = { width: 360, height: 720 }

/** The built app behind its own host, in a browser with a new profile on disk. `await using` clears all of it away. */
export class BrowserApp {
  readonly origin: string
  readonly context: BrowserContext
  /** What the pages threw, or wrote to the console as an error or a warning. */
  readonly complaints: string[] = []
  #clearUp: () => Promise<void>

  private constructor(host: Host, context: BrowserContext, profile: string) {
    this.origin = host.origin
    this.context = context
    context.on('weberror', (thrown) => this.complaints.push(thrown.error().message))
    context.on('console', (message) => {
      if (['error', 'warning'].includes(message.type())) this.complaints.push(message.text())
    })
    this.#clearUp = async () => {
      await context.close()
      host.close()
      await rm(profile, { recursive: true, force: true, maxRetries: 5 })
    }
  }

  static async start(): Promise<BrowserApp> {
    const profile = await mkdtemp(join(tmpdir(), 'nimbrel-browser-'))
    const context = await chromium.launchPersistentContext(profile, {
      executablePath: await ensureBrowser(),
      viewport: SMALL_PHONE,
      locale: 'en-US',
      args: ['--disable-quic', '--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1, EXCLUDE localhost'],
    })
    return new BrowserApp(await startHost(builtApp(BROWSER_BUILD), 0), context, profile)
  }

  /** A new tab, as a person gets it. */
  async open(path = '/', { probes = false } = {}): Promise<Page> {
    const tab = await this.context.newPage()
    if (probes) await tab.addInitScript('globalThis.nimbrelWantsProbes = true')
    await tab.goto(this.origin + path)
    return tab
  }

  async openWithProbes(): Promise<Page> {
    return probesIn(await this.open('/', { probes: true }))
  }

  [Symbol.asyncDispose](): Promise<void> {
    return this.#clearUp()
  }
}

/** Waits until the tab holds the lock and has loaded the probes. */
export async function probesIn(tab: Page): Promise<Page> {
  await tab.waitForFunction(() => 'nimbrelProbes' in globalThis)
  return tab
}

/** Ends the tab's process: nothing of the page runs to tidy up. */
export async function killTab(tab: Page): Promise<void> {
  const session = await tab.context().newCDPSession(tab)
  const crashed = tab.waitForEvent('crash')
  session.send('Page.crash').catch(() => {})
  await crashed
  await tab.close()
}
