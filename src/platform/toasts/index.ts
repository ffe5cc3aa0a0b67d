// One form for all platforms: the kit draws toasts everywhere.
import { Store } from '@/core/async'
import type { Toast, ToastsPort } from './types'

const DEFAULT_DURATION_MS = 4000

/**
 * Holds the toasts on show and a timer for each one that isn't persistent. Timers and callers both
 * take a toast away through `hide`, so the clean-up is in one place.
 */
export class ToastQueue implements ToastsPort {
  #toasts = new Store<readonly Toast[]>([])
  #timers = new Map<string, ReturnType<typeof setTimeout>>()
  #nextId = 0

  getSnapshot = this.#toasts.getSnapshot
  subscribe = this.#toasts.subscribe

  show(wanted: Pick<Toast, 'label'> & Partial<Toast>): string {
    const { id = `toast-${this.#nextId++}`, variant = 'default', duration = DEFAULT_DURATION_MS } = wanted
    // Without this, the timer of an older toast with the same id would take down the new one.
    this.hide(id)
    if (duration !== 'persistent') {
      const timer = setTimeout(() => this.hide(id), duration)
      this.#timers.set(id, timer)
    }
    // The settled values follow the spread, so an explicit `undefined` in `wanted` can't undo a
    // default.
    this.#toasts.set([...this.getSnapshot(), { ...wanted, id, variant, duration }])
    return id
  }

  hide(id: string): void {
    const hidden = this.getSnapshot().find((toast) => toast.id === id)
    if (!hidden) return
    clearTimeout(this.#timers.get(id))
    this.#timers.delete(id)
    this.#toasts.set(this.getSnapshot().filter((toast) => toast !== hidden))
    hidden.onHide?.()
  }
}

export const toasts: ToastsPort = new ToastQueue()
