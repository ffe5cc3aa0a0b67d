import type { TabLockPort } from './types'

/** A phone runs the app once, and so does Node. */
export const tabLock: TabLockPort = {
  getSnapshot: () => 'held',
  subscribe: () => () => {},
  claim() {},
  onHandover: () => () => {},
}
