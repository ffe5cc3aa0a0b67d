/*
 * Plays the test's script for one request: it refuses, lists models or sends the next answer. The
 * checks run from route to key to body, and only then is the queue touched, so a rejected request
 * leaves it as it was.
 */
import { type Exchange, sendRefusal, sendReply, sendWhole } from './delivery'
import type { Fault } from './faults'
import type { ListedModel } from './protocol'
import { type Answer, fillReply } from './reply'
import type { Route } from './routes'
import { ScriptError } from './script-error'

/** What the test has told the server to do. */
export type Script = {
  queue: Answer[]
  defaultAnswer?: Answer
  models: readonly (ListedModel | string)[]
  modelsFault?: Fault
  key?: string
}

/** Only a request that is let in and asks a model takes an answer from the queue. */
export async function play(script: Script, { serves }: Route, exchange: Exchange, serial: number): Promise<void> {
  const { request, vendor } = exchange
  const asked = `${request.method} ${request.path}`
  if (serves === 'nothing') throw new ScriptError(`there is no endpoint ${asked}`, 404)
  // Without a key in the script, every request is let in.
  if (script.key !== undefined && vendor.keyOf(request) !== script.key) {
    return sendRefusal(exchange, { kind: 'refused-key' })
  }
  if (serves === 'model-list') {
    const models = script.models.map((model) => (typeof model === 'string' ? { id: model } : model))
    return sendWhole(exchange, vendor.modelList(models), script.modelsFault)
  }
  if (Object.keys(request.body).length === 0) throw new ScriptError(`${asked} came without a JSON object`)
  // Taken before the answer function is awaited, so requests that overlap get different answers.
  // The default answer is not used up.
  const answer = script.queue.shift() ?? script.defaultAnswer
  if (answer === undefined) throw new ScriptError(`no reply is queued for ${asked}`)
  const reply = typeof answer === 'function' ? await answer(request) : answer
  return sendReply(exchange, serves, fillReply(reply, serial))
}
