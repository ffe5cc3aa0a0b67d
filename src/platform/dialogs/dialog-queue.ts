/*
 * Lets one dialog be open at a time. `ask` queues them all under a single key, `#show` puts the
 * dialog whose turn it is into a store for something to draw, and its answer empties the store
 * before the next one opens.
 */
import { KeyedQueue, type Readable, Store } from '@/core/async'
import type { Dialog, DialogsPort, OpenDialog } from './types'

export class DialogQueue implements DialogsPort, Readable<OpenDialog | null> {
  #open = new Store<OpenDialog | null>(null)
  #queue = new KeyedQueue()
  #nextId = 0

  getSnapshot = this.#open.getSnapshot
  subscribe = this.#open.subscribe

  ask<const Answer extends string>(dialog: Dialog<Answer>): Promise<Answer | 'cancel'> {
    return this.#queue.run('screen', () => this.#show(dialog).finally(() => this.#open.set(null)))
  }

  #show<Answer extends string>(dialog: Dialog<Answer>): Promise<Answer | 'cancel'> {
    return new Promise((resolve) => {
      this.#open.set({
        ...dialog,
        id: this.#nextId++,
        // A promise settles once, so a later tap on the same dialog changes nothing.
        answer: (answer) => resolve(answer as Answer),
        dismiss() {
          if (dialog.dismissible !== false) resolve('cancel')
        },
      })
    })
  }
}
