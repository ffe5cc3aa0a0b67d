/*
 * Turns messages to the worker into promises. A request carries a new id, and its promise waits in
 * `#waiting` until the answer with that id settles it. Once stopped, a client stays so, and its
 * owner needs a new one.
 */
import type { WorkerAnswer, WorkerOperations, WorkerRequest } from './worker-protocol'

/** The page's end of one SQLite worker. */
export class WorkerClient {
  #worker = new Worker(new URL('./sqlite.worker', window.location.href))
  #waiting = new Map<number, PromiseWithResolvers<unknown>>()
  #nextId = 0
  #stopped?: Error

  constructor() {
    this.#worker.onmessage = ({ data: answer }: MessageEvent<WorkerAnswer>) => {
      const call = this.#waiting.get(answer.id)
      this.#waiting.delete(answer.id)
      if (answer.ok) call?.resolve(answer.value)
      else call?.reject(new Error(answer.message))
    }
    // Such an error belongs to no single request, so it ends them all.
    this.#worker.onerror = (event) => this.stop(new Error(event.message || 'The database worker could not be loaded'))
  }

  get isStopped(): boolean {
    return this.#stopped !== undefined
  }

  call<Operation extends keyof WorkerOperations>(
    databaseName: string,
    operation: Operation,
    ...args: Parameters<WorkerOperations[Operation]>
  ): ReturnType<WorkerOperations[Operation]> {
    return this.#send({ id: this.#nextId++, databaseName, operation, args }) as ReturnType<WorkerOperations[Operation]>
  }

  stop(reason: Error): void {
    this.#stopped = reason
    this.#worker.terminate()
    // A terminated worker answers nothing more, so these promises would otherwise stay pending for
    // good.
    for (const call of this.#waiting.values()) call.reject(reason)
    this.#waiting.clear()
  }

  async #send(request: WorkerRequest): Promise<unknown> {
    if (this.#stopped) throw this.#stopped
    // Throws if an argument can't be cloned, and then no entry is left waiting. The answer can't
    // arrive before the entry is set, since its handler runs only after this code.
    this.#worker.postMessage(request)
    const call = Promise.withResolvers<unknown>()
    this.#waiting.set(request.id, call)
    return call.promise
  }
}
