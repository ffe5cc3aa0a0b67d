/*
 * Checks that copied text comes back unchanged.
 */
import { equal } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { clipboard } from './index'

export const clipboardSuite: Suite = {
  'gives back the last text as it was copied': async () => {
    // Outer spaces, markup, an entity, a tab and an emoji would show up trimming or conversion.
    for (const text of ['first', '  <b>雨</b> &amp;\t🌧️ ']) {
      await clipboard.writeText(text)
      equal(await clipboard.readText(), text)
    }
  },
}
