import type { Readable } from '@/core/async'

export interface Toast {
  /** A toast takes the place of one with the same id. */
  id: string
  variant: 'default' | 'success' | 'warning' | 'danger'
  label: string
  description?: string
  /** In milliseconds. */
  duration: number | 'persistent'
  action?: { label: string; onPress(): void }
  /** Called once, when the toast goes for whatever reason. */
  onHide?(): void
}

/** The snapshot is what the kit draws, oldest first. */
export interface ToastsPort extends Readable<readonly Toast[]> {
  /** Gives the toast's id. */
  show(toast: Pick<Toast, 'label'> & Partial<Toast>): string
  hide(id: string): void
}
