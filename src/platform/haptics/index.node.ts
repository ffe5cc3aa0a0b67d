import type { HapticDriver, HapticKind } from './types'

/** A test reads this. */
export const playedHaptics: HapticKind[] = []

export const playHaptic: HapticDriver = async (kind) => void playedHaptics.push(kind)
