export const HAPTIC_KINDS = [
  'light',
  'medium',
  'selection',
  'soft',
  'longPress',
  'dragStart',
  'dragEnd',
  'success',
  'warning',
  'error',
] as const

export type HapticKind = (typeof HAPTIC_KINDS)[number]

/** Plays at once; whether a feedback should play at all is the caller's matter. */
export type HapticDriver = (kind: HapticKind) => Promise<void>
