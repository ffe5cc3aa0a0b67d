/*
 * Checks that a shared file arrives whole and under its own name, and that a missing one is
 * refused.
 */
import { files } from '@/platform/files'
import { equal, eventually, fails, toBytes } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { sharing } from './index'

export const sharingSuite: Suite = {
  'a file leaves whole and under its name, though it is deleted right afterwards': async ({ takeSharedFiles }) => {
    // Three million bytes, so there is much left to lose if the file is read too late.
    const text = 'rain '.repeat(600_000)
    equal(await sharing.isAvailable(), true)
    await files.write('cache/export/my backup.zip', toBytes(text))
    await sharing.share('cache/export/my backup.zip', { mimeType: 'application/zip' })
    // The port allows this as soon as `share` has ended.
    await files.remove('cache/export')
    await eventually(takeSharedFiles, [{ name: 'my backup.zip', text }])
  },

  'a missing file is not shared': () => fails(sharing.share('cache/none', { mimeType: 'text/plain' }), /missing/),
}
