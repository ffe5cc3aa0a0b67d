// For tests only: this folder has a Node form alone, so the app can't import it.

/** `few` in `npm test`, `many` in `npm run soak`. */
export function rounds(few: number, many: number): number {
  return process.env.NIMBREL_SOAK === '1' ? many : few
}

/** Whole numbers from 0 up to, not including, `bound`. Prints its seed; `NIMBREL_SEED` repeats a run. */
export function seededRandom(purpose: string): (bound: number) => number {
  let state = Number(process.env.NIMBREL_SEED || Math.floor(Math.random() * 2 ** 32))
  process.stdout.write(`${purpose}: NIMBREL_SEED=${state}\n`)
  return (bound) => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return Math.floor((((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32) * bound)
  }
}
