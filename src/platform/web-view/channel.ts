/** What the app's end and the page's end of a web view say to each other. */
export type PageEvent = { type: 'loaded' } | { type: 'message'; text: string }

/** The page's end, as a script. `send` is the source of a function that gets a text to the app. */
export function bridgeScript(send: string): string {
  return `((send) => {
    const tell = (event) => send(JSON.stringify(event))
    globalThis.nimbrel = { postMessage: (text) => tell({ type: 'message', text: String(text) }) }
    addEventListener('DOMContentLoaded', () => tell({ type: 'loaded' }))
  })(${send})`
}

/** Policy and bridge stand first, so that they hold whatever `html` is. */
export function pageDocument(html: string, policy: string, send: string): string {
  const head = `<meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="${policy}">`
  return `<!doctype html>${head}<script>${bridgeScript(send)}</script>${html}`
}

function parseEvent(raw: unknown): Partial<PageEvent> | null {
  try {
    return JSON.parse(String(raw))
  } catch {
    return null
  }
}

/** The app's end, for the life of one page. */
export class PageChannel {
  #onMessage: (text: string) => void
  #waiting: string[] = []
  #deliver?: (text: string) => void
  #closed = false

  constructor(onMessage: (text: string) => void) {
    this.#onMessage = onMessage
  }

  postMessage = (text: string): void => {
    if (this.#deliver) this.#deliver(text)
    else this.#waiting.push(text)
  }

  /** Nothing passes any more, either way. */
  close(): void {
    this.#closed = true
    this.#deliver = () => {}
  }

  /** `raw` comes from a page that nobody trusts; `deliver` is the way back to it. */
  receive(raw: unknown, deliver: (text: string) => void): void {
    const event = this.#closed ? null : parseEvent(raw)
    if (event?.type === 'message' && typeof event.text === 'string') this.#onMessage(event.text)
    if (event?.type !== 'loaded') return
    this.#deliver = deliver
    for (const text of this.#waiting.splice(0)) deliver(text)
  }
}

/** The script that hands `text` to a loaded page. */
export function deliveryScript(text: string): string {
  return `nimbrel.onMessage?.(${JSON.stringify(text)}); true`
}
