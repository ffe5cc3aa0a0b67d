/*
 * Checks that web and mail addresses are accepted, and that addresses which could run or read
 * inside the app are refused.
 */
import { equal, eventually, fails } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { links } from './index'

export const linksSuite: Suite = {
  'opens a web address outside the app': async ({ echoOrigins, takeOpenedLinks }) => {
    const url = `${(await echoOrigins())[0]}/echo?from=link`
    equal([await links.canOpen(url), await links.canOpen('mailto:a@nimbrel.invalid')], [true, true])
    await links.open(url)
    await eventually(takeOpenedLinks, [url])
  },

  'refuses what would run or read inside the app': async () => {
    // The URL parser trims the leading space and drops the line break, so the first two still
    // count as `javascript:`. The last two have no scheme and don't parse alone.
    for (const url of [' JavaScript:alert(1)', 'java\nscript:1', 'data:text/html,x', 'file:///etc', '/relay', '']) {
      equal(await links.canOpen(url), false)
      await fails(links.open(url), /LinkRefusedError/)
    }
  },
}
