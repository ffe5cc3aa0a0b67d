import type { HapticDriver, HapticKind } from './types'

/** Milliseconds of shaking and of rest, by turns. */
const PATTERNS = {
  light: [10],
  medium: [20],
  selection: [5],
  soft: [5],
  longPress: [20],
  dragStart: [15],
  dragEnd: [10],
  success: [10, 60, 20],
  warning: [20, 80, 20],
  error: [30, 50, 30, 50, 30],
} satisfies Record<HapticKind, number[]>

export const playHaptic: HapticDriver = async (kind) => {
  // Before the first touch a browser refuses, and complains on the console.
  if (navigator.userActivation?.hasBeenActive) navigator.vibrate?.(PATTERNS[kind])
}
