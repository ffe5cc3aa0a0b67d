/*
 * Reports the web, with a fixed version and the browser's locale.
 */
import { type DevicePort, systemLocale } from './types'

export const device: DevicePort = {
  getInfo: () => ({ platform: 'web', platformVersion: 'unknown', locale: systemLocale() }),
}
