/*
 * Looks a kind up in a table of expo-haptics calls and returns that call's promise, so a failure
 * in the library reaches the caller. Kinds meant to feel alike share a style, as `medium` and
 * `longPress` do.
 */
import {
  ImpactFeedbackStyle as Impact,
  impactAsync,
  notificationAsync,
  NotificationFeedbackType as Outcome,
  selectionAsync,
} from 'expo-haptics'
import type { HapticDriver, HapticKind } from './types'

const EFFECTS = {
  light: () => impactAsync(Impact.Light),
  medium: () => impactAsync(Impact.Medium),
  selection: selectionAsync,
  soft: () => impactAsync(Impact.Soft),
  longPress: () => impactAsync(Impact.Medium),
  dragStart: () => impactAsync(Impact.Rigid),
  dragEnd: () => impactAsync(Impact.Light),
  success: () => notificationAsync(Outcome.Success),
  warning: () => notificationAsync(Outcome.Warning),
  error: () => notificationAsync(Outcome.Error),
} satisfies Record<HapticKind, () => Promise<void>>

export const playHaptic: HapticDriver = (kind) => EFFECTS[kind]()
