/*
 * Pins down how a queue orders its jobs and how a set-up is shared, each with a run that fails
 * first.
 */
import { expect, test } from 'vitest'
import { KeyedQueue, setUpOnce } from './index'

test('a queue keeps the order within a key, outlives a failure and holds no other key back', async () => {
  const queue = new KeyedQueue()
  const gate = Promise.withResolvers<void>()
  const ran: string[] = []
  const failing = queue.run('a', () => gate.promise)
  const next = queue.run('a', () => ran.push('a'))
  // The gate is still closed, so the end of this job shows that a waiting key holds back no other.
  await queue.run('b', () => ran.push('b'))
  expect(ran).toEqual(['b'])

  gate.reject(new Error('no'))
  await expect(failing).rejects.toThrow('no')
  await next
  expect(ran).toEqual(['b', 'a'])
})

test('a set-up is shared, tried again after a failure and kept after a success', async () => {
  let runs = 0
  const setUp = setUpOnce(async () => {
    if (++runs === 1) throw new Error('no')
    return runs
  })
  // Both calls share run 1 and its failure; the next pair shares run 2, hence [2, 2] and not [2,
  // 3].
  expect(await Promise.allSettled([setUp(), setUp()])).toMatchObject([{ status: 'rejected' }, { status: 'rejected' }])
  expect(await Promise.all([setUp(), setUp()])).toEqual([2, 2])
  expect(await setUp()).toBe(2)
})
