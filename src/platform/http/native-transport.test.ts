/*
 * Runs the shared HTTP suite in Node against the native transport, over a client that misbehaves
 * as the phone's does. This tests the translation of errors and the hanging up without a device.
 */
import { describe, test } from 'vitest'
import { nodeSurroundings } from '@/platform/suites/surroundings.node'
import { createHttp } from './client'
import { createNativeTransport } from './native-transport'
import { httpSuite } from './suite'

const ownError = () => new Error('FetchRequestCanceledException')

/** Node's client with the habits of the phone's: errors of its own, and a cancelled body that ends nothing. */
async function phoneLikeFetch(url: string, init: RequestInit): Promise<Response> {
  const answer = await fetch(url, { ...init, redirect: 'manual' }).catch(() => Promise.reject(ownError()))
  const reader = answer.body?.getReader()
  // Has no `cancel` handler, so cancelling it leaves the request running; only the transport's own
  // abort can end that.
  const body = new ReadableStream({
    async pull(controller) {
      const piece = await reader?.read().catch(() => Promise.reject(ownError()))
      if (piece?.value) controller.enqueue(piece.value)
      else controller.close()
    },
  })
  return new Response(reader ? body : null, answer)
}

describe("the HTTP suite over a client like the phone's", () => {
  const suite = httpSuite(createHttp(createNativeTransport(phoneLikeFetch)))
  test.each(Object.entries(suite))('%s', (_name, run) => run(nodeSurroundings))
})
