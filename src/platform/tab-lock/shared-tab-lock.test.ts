/*
 * Plays two tabs within one process: two lock objects with the same name meet through the real
 * lock manager and broadcast channel. Each test starts with the first as holder and the second
 * locked out, then lets the second claim. The tests cover the order of the handover's steps, the
 * time limit on an answer, and what happens when the first tab wants the lock back.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { uniqueName } from '@/platform/environment/unique-name'
import { SharedTabLock } from './shared-tab-lock'
import { StorageHandedOverError, type TabLockPhase } from './types'

afterEach(() => void vi.useRealTimers())

const reaches = (tab: SharedTabLock, phase: TabLockPhase) => expect.poll(tab.getSnapshot, { timeout: 9000 }).toBe(phase)

async function twoTabs() {
  // The last holder in a test never lets go, so a shared name would lock out the next test.
  const dependencies = { name: uniqueName(), locks: navigator.locks, restart: vi.fn() }
  const first = new SharedTabLock(dependencies)
  await reaches(first, 'held')
  // Created only once the first holds the lock; otherwise either could win it.
  const second = new SharedTabLock(dependencies)
  await reaches(second, 'elsewhere')
  return { first, second, restart: dependencies.restart }
}

test('the handover waits for every job, also beside one that fails, then closes, then lets go', async () => {
  const { first, second } = await twoTabs()
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  const saving = Promise.withResolvers<void>()
  const steps: string[] = []
  first.onClose(async () => void steps.push('closed'))
  first.onHandover(() => Promise.reject(new Error('could not save')))
  // The call at the end withdraws the job at once, so "withdrawn" must not turn up in `steps`.
  first.onHandover(async () => void steps.push('withdrawn'))()
  first.onHandover(async () => {
    await saving.promise
    // Ownership must still be granted here, since a job may need storage to save. It is refused
    // only after all jobs have ended.
    await first.ownership()
    steps.push('saved')
  })
  const opened = second.ownership().then(() => steps.push('opened'))

  second.claim()
  await reaches(first, 'handing-over')
  saving.resolve()
  await opened
  expect(steps).toEqual(['saved', 'closed', 'opened'])
  expect([first.getSnapshot(), second.getSnapshot()]).toEqual(['elsewhere', 'held'])
  expect(logged).toHaveBeenCalledOnce()
  await expect(first.ownership()).rejects.toThrow(StorageHandedOverError)
})

test('after ten seconds the request counts as unanswered, but a late answer is still taken', async () => {
  const { first, second } = await twoTabs()
  const stuck = Promise.withResolvers<void>()
  first.onHandover(() => stuck.promise)
  // Switched on only now: `twoTabs` needs real time to settle, while the timer that `claim` sets
  // must be a fake one.
  vi.useFakeTimers()
  second.claim()
  // 9999 ms is one short of the limit of 10,000, and the next single millisecond reaches it.
  vi.advanceTimersByTime(9999)
  expect(second.getSnapshot()).toBe('asking')
  vi.advanceTimersByTime(1)
  expect(second.getSnapshot()).toBe('unanswered')
  vi.useRealTimers()
  stuck.resolve()
  await reaches(second, 'held')
})

test('a tab that takes the lock back starts afresh and never writes with its old state', async () => {
  const { first, second, restart } = await twoTabs()
  second.claim()
  await reaches(second, 'held')
  first.claim()
  await expect.poll(() => restart).toHaveBeenCalledOnce()
  // `restart` is a mock, so the old object lives on after it, and must go on refusing.
  await expect(first.ownership()).rejects.toThrow(StorageHandedOverError)
})
