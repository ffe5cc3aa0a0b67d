/*
 * Takes the online state from `navigator.onLine` and the window's `online` and `offline` events.
 */
import type { OnlineSource } from './types'

export const networkState = {
  getCurrent: async () => navigator.onLine,
  subscribe(listener) {
    // One signal ends both listeners at once.
    const end = new AbortController()
    window.addEventListener('online', () => listener(true), { signal: end.signal })
    window.addEventListener('offline', () => listener(false), { signal: end.signal })
    return () => end.abort()
  },
} satisfies OnlineSource
