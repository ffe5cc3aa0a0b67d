/*
 * Reports Node's own version and the locale that `Intl` resolves.
 */
import { type DevicePort, systemLocale } from './types'

export const device: DevicePort = {
  getInfo: () => ({ platform: 'node', platformVersion: process.versions.node, locale: systemLocale() }),
}
