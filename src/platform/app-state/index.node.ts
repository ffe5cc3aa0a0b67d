/*
 * Takes the foreground state from a store that begins as true.
 */
import { Store } from '@/core/async'
import type { AppStateSource } from './types'

/** A test sets this. */
export const foreground = new Store(true)

export const appState = {
  getCurrent: foreground.getSnapshot,
  // A store calls its listeners without a value, so the current one is read here.
  subscribe: (listener) => foreground.subscribe(() => listener(foreground.getSnapshot())),
} satisfies AppStateSource
