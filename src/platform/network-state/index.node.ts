/*
 * Serves the online state from a settable store that starts online; listeners get the snapshot
 * current when they are called.
 */
import { Store } from '@/core/async'
import type { OnlineSource } from './types'

/** A test sets this. */
export const online = new Store(true)

export const networkState = {
  getCurrent: async () => online.getSnapshot(),
  subscribe: (listener) => online.subscribe(() => listener(online.getSnapshot())),
} satisfies OnlineSource
