/*
 * Follows one streamed answer from the fake model through the app's host to the page, then closes
 * the tab and waits for the fake to notice.
 */
import { expect, onTestFinished, test } from 'vitest'
import { BrowserApp } from './browser-app'
import { stall, startFakeModels } from './fake-models'

test("a model's first words reach the page while it still thinks, and closing the tab hangs up on it", async () => {
  await using app = await BrowserApp.start()
  const fake = await startFakeModels({ key: 'sk-test' })
  onTestFinished(() => fake.close())
  // Pieces of 5 make `Hello` the whole first piece of the text.
  fake.answer({ parts: ['Hello, and more to come'], pace: { pieceSize: 5 }, fault: stall(1) })
  const tab = await app.openWithProbes()

  const heard = await tab.evaluate(async (url) => {
    const response = await nimbrelProbes.http.request(url, {
      method: 'POST',
      headers: { authorization: 'Bearer sk-test', 'content-type': 'application/json' },
      body: JSON.stringify({ model: 'any', stream: true, messages: [{ role: 'user', content: 'Hi' }] }),
    })
    let text = ''
    // Leaving the loop would normally cancel the body and end the request. `preventCancel` keeps
    // it open, so that the later hang-up comes from closing the tab.
    for await (const piece of response.body?.pipeThrough(new TextDecoderStream()).values({ preventCancel: true }) ??
      []) {
      text += piece
      if (text.includes('Hello')) break
    }
    return text
  }, `${fake.origin}/v1/chat/completions`)
  expect(heard).toContain('"content":"Hello"')
  expect(fake.requests).toMatchObject([{ ending: undefined }])

  await tab.close()
  await expect.poll(() => fake.requests[0]?.ending).toBe('client-hung-up')
})
