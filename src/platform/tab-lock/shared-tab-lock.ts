import { Store } from '@/core/async'
import { StorageHandedOverError, type TabLockPhase, type TabLockPort } from './types'

/** After a reload the old page holds the lock a moment longer. */
const START_PATIENCE_MS = 700
const ANSWER_PATIENCE_MS = 10_000

type Job = () => Promise<void>

interface Dependencies {
  name: string
  locks: LockManager | undefined
  /** Starts the app afresh: what a tab remembers from before a handover is out of date. */
  restart(): void
}

async function runAll(jobs: Iterable<Job>): Promise<void> {
  for (const end of await Promise.allSettled([...jobs].map(async (job) => job()))) {
    if (end.status === 'rejected') console.error('A step of the handover to another tab failed', end.reason)
  }
}

/** The lock among the tabs of one origin. */
export class SharedTabLock implements TabLockPort {
  #dependencies: Dependencies
  #phase = new Store<TabLockPhase>('starting')
  #channel: BroadcastChannel
  #jobs = new Set<Job>()
  #closers = new Set<Job>()
  #firstHeld = Promise.withResolvers<void>()
  #handedOver = false
  #answerTimer?: ReturnType<typeof setTimeout>

  getSnapshot = this.#phase.getSnapshot
  subscribe = this.#phase.subscribe

  constructor(dependencies: Dependencies) {
    this.#dependencies = dependencies
    this.#channel = new BroadcastChannel(dependencies.name)
    if (dependencies.locks) void this.#start(dependencies.locks)
    else this.#phase.set('unsupported')
  }

  claim = (): void => {
    const phase = this.getSnapshot()
    if (phase !== 'elsewhere' && phase !== 'unanswered') return
    this.#phase.set('asking')
    this.#answerTimer = setTimeout(() => this.#phase.set('unanswered'), ANSWER_PATIENCE_MS)
    // An unanswered request still stands in line.
    if (phase === 'elsewhere') void this.#dependencies.locks?.request(this.#dependencies.name, () => this.#hold())
    this.#channel.postMessage('hand-over')
  }

  onHandover(job: Job): () => void {
    this.#jobs.add(job)
    return () => void this.#jobs.delete(job)
  }

  /** `close` runs after the handover's jobs, when `ownership` already refuses. */
  onClose(close: Job): void {
    this.#closers.add(close)
  }

  /** Waits until this tab holds the lock; fails once it has given its files up. */
  async ownership(): Promise<void> {
    await this.#firstHeld.promise
    if (this.#handedOver) throw new StorageHandedOverError()
  }

  async #start(locks: LockManager): Promise<void> {
    const { name } = this.#dependencies
    const holdIfGranted = async (lock: Lock | null) => {
      if (lock) await this.#hold()
      return lock !== null
    }
    // Asked without a time limit first, so that a busy machine isn't taken for another tab.
    if (await locks.request(name, { ifAvailable: true }, holdIfGranted)) return
    const signal = AbortSignal.timeout(START_PATIENCE_MS)
    await locks.request(name, { signal }, holdIfGranted).catch(() => this.#phase.set('elsewhere'))
  }

  /** The lock is held until this ends. */
  async #hold(): Promise<void> {
    clearTimeout(this.#answerTimer)
    if (this.#handedOver) return this.#dependencies.restart()
    const asked = new Promise((resolve) => this.#channel.addEventListener('message', resolve, { once: true }))
    this.#firstHeld.resolve()
    this.#phase.set('held')

    await asked
    this.#phase.set('handing-over')
    await runAll(this.#jobs)
    this.#handedOver = true
    await runAll(this.#closers)
    this.#phase.set('elsewhere')
  }
}
