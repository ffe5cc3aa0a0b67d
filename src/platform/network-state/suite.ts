/*
 * Checks that the online state follows the device both ways, and that missing knowledge counts as
 * online.
 */
import { equal } from '@/platform/suites/checks'
import { checkSwitch } from '@/platform/suites/switch-case'
import type { Suite } from '@/platform/suites/types'
import { networkState } from './index'
import { isNetworkStateOnline } from './types'

export const networkStateSuite: Suite = {
  'follows the device offline and back': ({ setOnline }) => checkSwitch(networkState, setOnline),

  'only a plain no counts as offline': async () => {
    const states = [
      {},
      { isConnected: true },
      { isConnected: false },
      { isConnected: true, isInternetReachable: false },
    ]
    // Only an explicit false in either field means offline: {} gives true, while connected but
    // unreachable gives false.
    equal(states.map(isNetworkStateOnline), [true, true, false, false])
  },
}
