/*
 * Reports the phone's system and version; whatever is not iOS counts as Android.
 */
import { Platform } from 'react-native'
import { type DevicePort, systemLocale } from './types'

export const device: DevicePort = {
  getInfo: () => ({
    platform: Platform.OS === 'ios' ? 'ios' : 'android',
    platformVersion: Platform.Version ?? 'unknown',
    locale: systemLocale(),
  }),
}
