/** What `useSyncExternalStore` reads. */
export interface Readable<T> {
  getSnapshot(): T
  subscribe(listener: () => void): () => void
}

/** One value with one door to change it. */
export class Store<T> implements Readable<T> {
  #value: T
  #listeners = new Set<() => void>()

  constructor(value: T) {
    this.#value = value
  }

  /**
   * An arrow field, so that it can be handed over without its object, as `useSyncExternalStore`
   * needs.
   */
  getSnapshot = () => this.#value

  subscribe = (listener: () => void) => {
    this.#listeners.add(listener)
    return () => void this.#listeners.delete(listener)
  }

  set(value: T): void {
    if (Object.is(value, this.#value)) return
    this.#value = value
    // Walks a copy: a listener that is added during the round would otherwise be called in the
    // same round.
    for (const listener of [...this.#listeners]) listener()
  }
}
