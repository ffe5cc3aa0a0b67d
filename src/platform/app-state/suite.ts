/*
 * Checks that the app state follows a switch that the suite's caller makes through
 * `setForeground`.
 */
import { checkSwitch } from '@/platform/suites/switch-case'
import type { Suite } from '@/platform/suites/types'
import { appState } from './index'

export const appStateSuite: Suite = {
  'follows the app to the background and back': ({ setForeground }) => checkSwitch(appState, setForeground),
}
