/** Runs the jobs of one key in order, and those of different keys side by side. A failure doesn't stop the next. */
export class KeyedQueue<Key = string> {
  #tails = new Map<Key, Promise<void>>()

  run<T>(key: Key, job: () => T | Promise<T>): Promise<T> {
    const result = (this.#tails.get(key) ?? Promise.resolve()).then(job)
    const forget = () => {
      if (this.#tails.get(key) === tail) this.#tails.delete(key)
    }
    const tail = result.then(forget, forget)
    this.#tails.set(key, tail)
    // A promise of its own: `tail` handles the failure of `result`, which would hide that the caller doesn't.
    return result.then()
  }

  /** Waits for the jobs that are queued now. */
  async settled(): Promise<void> {
    await Promise.all(this.#tails.values())
  }
}
