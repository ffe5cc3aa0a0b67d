/** The test asked for something that the fake cannot do. The client gets a status that none of them retries. */
export class ScriptError extends Error {
  readonly status: 400 | 404

  constructor(message: string, status: 400 | 404 = 400) {
    super(message)
    this.status = status
  }
}
