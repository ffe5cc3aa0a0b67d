import type { Readable } from '@/core/async'

export type TabLockPhase =
  | 'starting'
  | 'held'
  /** Another tab asked; this one finishes its work. */
  | 'handing-over'
  | 'elsewhere'
  /** This tab asked and waits. */
  | 'asking'
  /** The other tab hasn't let go in time. This one goes on waiting, so closing the other is enough. */
  | 'unanswered'
  /** The browser offers no locks, and so no private files either: the page isn't served from a secure address. */
  | 'unsupported'

/** Only the tab that holds the lock touches stored data. */
export interface TabLockPort extends Readable<TabLockPhase> {
  /** Asks the tab that holds the lock to hand it over. */
  claim(): void
  /** `job` runs, and is waited for, before this tab gives its files up. Storage still works meanwhile. */
  onHandover(job: () => Promise<void>): () => void
}

export class StorageHandedOverError extends Error {
  override name = 'StorageHandedOverError'

  constructor() {
    super('Nimbrel is open in another tab')
  }
}
