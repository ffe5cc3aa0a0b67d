/*
 * Takes a visible document for the foreground, so a window that loses the focus but still shows
 * stays in it.
 */
import type { AppStateSource } from './types'

const isVisible = () => document.visibilityState === 'visible'

export const appState = {
  getCurrent: isVisible,
  subscribe(listener) {
    const tell = () => listener(isVisible())
    document.addEventListener('visibilitychange', tell)
    return () => document.removeEventListener('visibilitychange', tell)
  },
} satisfies AppStateSource
