import { SharedTabLock } from './shared-tab-lock'
import type { TabLockPort } from './types'

/** For the browser forms of the storage ports. */
export const browserTabLock = new SharedTabLock({
  name: 'nimbrel-storage',
  locks: navigator.locks,
  restart: () => window.location.reload(),
})

export const tabLock: TabLockPort = browserTabLock
