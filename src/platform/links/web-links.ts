import { LinkRefusedError, type LinksPort } from './types'

// Not "javascript:", "blob:" or "data:": a page opened from those could run with the app's own rights.
const SCHEMES = ['https:', 'http:', 'mailto:', 'tel:', 'sms:']

function isOpenable(url: string): boolean {
  return URL.canParse(url) && SCHEMES.includes(new URL(url).protocol)
}

/** Links where there is no system to ask which apps are installed. */
export function createWebLinks(open: (url: string) => void): LinksPort {
  return {
    canOpen: async (url) => isOpenable(url),
    async open(url) {
      if (!isOpenable(url)) throw new LinkRefusedError()
      open(new URL(url).href)
    },
  }
}
