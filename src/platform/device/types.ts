export interface DeviceInfo {
  platform: 'android' | 'ios' | 'web' | 'node'
  /** The system's version as it reports it: on Android the API level. */
  platformVersion: string | number
  locale: string
}

export interface DevicePort {
  getInfo(): DeviceInfo
}

export function systemLocale(): string {
  return Intl.DateTimeFormat().resolvedOptions().locale
}
