/*
 * Assertions that throw plain errors, so that a case needs no test runner. Values are turned into
 * one text form and compared as text. The polling check stops by that same text, then leaves the
 * verdict and the error message to the plain comparison.
 */
import { sleep } from '@/core/async'

function show(value: unknown): string {
  return JSON.stringify(value, (_key, member: unknown) => {
    // JSON would drop such a member, and `{ a: undefined }` would then pass for `{}`.
    if (member === undefined) return '(undefined)'
    if (typeof member === 'bigint') return `${member}n`
    if (member instanceof Uint8Array) return `bytes(${member.join()})`
    if (member === null || typeof member !== 'object' || Array.isArray(member)) return member
    // Keys are sorted at each depth, so `{ b: 1, a: 2 }` and `{ a: 2, b: 1 }` give the same text.
    return Object.fromEntries(Object.entries(member).sort(([a], [b]) => (a < b ? -1 : 1)))
  })
}

/** Compares plain data and bytes in depth. */
export function equal(actual: unknown, expected: unknown): void {
  const [found, wanted] = [show(actual), show(expected)]
  if (found !== wanted) throw new Error(`Expected ${wanted.slice(0, 500)}, found ${found.slice(0, 500)}`)
}

/** `expected` is matched against "name code: message". */
export async function fails(action: Promise<unknown>, expected: RegExp): Promise<void> {
  const outcome = await action.then(
    () => undefined,
    (error: Error & { code?: unknown }) => `${error.name} ${error.code ?? ''}: ${error.message}`,
  )
  // Only success leaves `outcome` undefined. An error without a code reads "Error : words", with a
  // space before the colon.
  if (outcome === undefined || !expected.test(outcome)) {
    throw new Error(`Expected a failure like ${expected}, found ${outcome ?? 'success'}`)
  }
}

export async function eventually(read: () => unknown, expected: unknown): Promise<void> {
  const deadline = Date.now() + 10_000
  let actual = await read()
  while (show(actual) !== show(expected) && Date.now() < deadline) {
    await sleep(10)
    actual = await read()
  }
  // Past the deadline this throws with the value read last.
  equal(actual, expected)
}

export const toBytes = (text: string) => new TextEncoder().encode(text)
export const toText = (bytes: Uint8Array | null) => bytes && new TextDecoder().decode(bytes)
