/*
 * Checks that `compare` takes medians without its first turn, and that the verdict follows the
 * ratio and the shortest time judged.
 */
import { expect, test } from 'vitest'
import { compare } from './harness'

const taking =
  (...times: number[]) =>
  async () =>
    times.shift() ?? Number.NaN

test('the warm-up and one slow run leave the ratio alone', async () => {
  // Three runs make four turns. Without the first, the medians of 100, 900, 90 and of 9, 11, 10
  // are 100 and 10.
  const result = await compare({
    name: '',
    runs: 3,
    measured: taking(999, 100, 900, 90),
    against: taking(1, 9, 11, 10),
  })
  expect(result).toMatchObject({ measured: 100, against: 10, ratio: 10 })
})

// 45 / 30 is exactly 1.5, and a goal has to be beaten, not met.
test.each([
  [42, 30, 'reached'],
  [45, 30, 'MISSED'],
  [20, 1, 'too quick to judge'],
])('%d ms against %d ms: the goal of 1.5 is %s', async (measured, against, verdict) => {
  const result = await compare({ name: '', goal: 1.5, measured: async () => measured, against: async () => against })
  expect(result.verdict).toBe(`goal 1.5: ${verdict}`)
})
