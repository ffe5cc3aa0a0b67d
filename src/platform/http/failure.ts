import { errorMessage } from '@/core/errors/error-message'

/** What `fetch` would fail with: the signal's reason after an abort, else a `TypeError`. */
export function failureOf(error: unknown, signal: AbortSignal | null): unknown {
  if (signal?.aborted) return signal.reason ?? new DOMException('The request was aborted', 'AbortError')
  return error instanceof TypeError ? error : new TypeError(errorMessage(error), { cause: error })
}
