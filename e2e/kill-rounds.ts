import { expect } from 'vitest'
import { sleep } from '@/core/async'
import { seededRandom } from '@/core/testing'
import type { Ledger } from '@/diagnostics/probes/ledger'

/** One life of the app. */
export interface Life {
  /** What it found when it started. */
  ledger: Ledger
  /** Starts writing; `confirm` hears each stored entry. */
  write(first: number, confirm: (entry: number) => void): Promise<void>
  /** Ends it at once. */
  kill(): Promise<void>
}

const LONGEST_LIFE_MS = 150

export function expectAllConfirmed({ entries, last, damage }: Ledger, confirmed: number[]): void {
  expect(damage).toEqual([])
  const stored = new Set(entries)
  expect(confirmed.filter((entry) => !stored.has(entry))).toEqual([])
  expect(Math.min(last.file, last.strings)).toBeGreaterThanOrEqual(confirmed.at(-1) ?? 0)
}

/** Kills a writing app at random moments; each next life must find all that was confirmed, and nothing half done. */
export async function killRounds(purpose: string, rounds: number, start: () => Promise<Life>): Promise<void> {
  const random = seededRandom(purpose)
  const confirmed: number[] = []
  for (let round = 0; round <= rounds; round++) {
    const life = await start()
    try {
      expectAllConfirmed(life.ledger, confirmed)
      const before = confirmed.length
      await life.write((life.ledger.entries.at(-1) ?? 0) + 1, (entry) => confirmed.push(entry))
      await expect.poll(() => confirmed.length, { timeout: 20_000, interval: 5 }).toBeGreaterThan(before)
      await sleep(random(LONGEST_LIFE_MS))
    } finally {
      await life.kill()
    }
  }
}
