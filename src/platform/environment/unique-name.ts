/** A name for a scratch file or folder. Hard to collide with, but no secret. */
export function uniqueName(): string {
  return `${Date.now().toString(36)}-${Math.random().toString(36).slice(2)}`
}
