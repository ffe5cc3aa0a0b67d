/*
 * Plays the kinds one after another, then expects the surroundings to have counted as many haptics
 * as there are kinds.
 */
import { equal } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { playHaptic } from './index'
import { HAPTIC_KINDS } from './types'

export const hapticsSuite: Suite = {
  'every kind reaches the device': async ({ takeHapticCount }) => {
    for (const kind of HAPTIC_KINDS) await playHaptic(kind)
    equal(await takeHapticCount(), HAPTIC_KINDS.length)
  },
}
