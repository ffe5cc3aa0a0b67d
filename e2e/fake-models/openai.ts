/*
 * Holds the key lookup, error body and model list of OpenAI's protocols. The error body is also
 * exported alone, for events inside a stream, which have no HTTP status.
 */
import type { Failure } from './faults'
import { CREATED, type Vendor } from './protocol'

const USUAL_CODES = new Map([
  [401, 'invalid_api_key'],
  [429, 'rate_limit_exceeded'],
])

function errorType(status: number): string {
  if (status >= 500) return 'server_error'
  return status === 429 ? 'requests' : 'invalid_request_error'
}

export function openAiError({ status, message, code }: Failure) {
  // A code given by the script wins; otherwise 401 gives `invalid_api_key`, and 503 gives null.
  return { error: { message, type: errorType(status), param: null, code: code ?? USUAL_CODES.get(status) ?? null } }
}

export const openAi: Vendor = {
  // Undefined unless the header starts with `Bearer ` exactly.
  keyOf: ({ headers }) => headers.authorization?.match(/^Bearer (.*)$/)?.[1],
  error: (failure) => ({ status: failure.status, body: openAiError(failure) }),
  modelList: (models) => ({
    object: 'list',
    // `name` and `context_length` are what compatible servers add.
    data: models.map(({ id, name, contextWindow }) => ({
      id,
      object: 'model',
      created: CREATED,
      owned_by: 'system',
      name,
      context_length: contextWindow,
    })),
  }),
}
