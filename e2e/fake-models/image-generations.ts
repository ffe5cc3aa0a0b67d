/*
 * Answers an image request with all images of the reply in one JSON body and names any other part
 * as one it cannot carry.
 */
import { openAiError } from './openai'
import { CREATED, type Protocol } from './protocol'
import { ScriptError } from './script-error'

export const imageGenerations: Protocol = {
  // A request for a stream must be recognised, so that it fails in `stream`.
  isStreamed: ({ body }) => body.stream === true,
  cannotCarry: (part) => (part.kind === 'image' ? undefined : `a ${part.kind} part`),
  whole: ({ parts, usage }) => ({
    created: CREATED,
    data: parts.filter((part) => part.kind === 'image').map(({ base64 }) => ({ b64_json: base64 })),
    usage: { input_tokens: usage.input, output_tokens: usage.output, total_tokens: usage.input + usage.output },
  }),
  stream() {
    throw new ScriptError('generated images are not streamed here')
  },
  errorFrame: (failure) => ({ data: openAiError(failure) }),
}
