/*
 * Checks what the device says of itself on the web and in Node.
 */
import { equal } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { device } from './index'

export const deviceSuite: Suite = {
  'says what it is, in words that fit into a header': async () => {
    const { platform, platformVersion, locale } = device.getInfo()
    equal(platform, 'document' in globalThis ? 'web' : 'node')
    // The version may be a number, hence the template; `22.1.0` passes, a space or a slash would
    // not.
    equal(/^[\w.]+$/.test(`${platformVersion}`), true)
    equal(Intl.getCanonicalLocales(locale), [locale])
  },
}
