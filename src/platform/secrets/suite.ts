/*
 * Checks that sealed texts open unchanged, reveal nothing of their content, and are refused once
 * altered.
 */
import { bytesToHex } from '@noble/ciphers/utils.js'
import { equal, fails, toBytes } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { secrets } from './index'
import { isSealed } from './secrets'

export const secretsSuite: Suite = {
  'opens what it sealed, also when several calls make the key at once': async () => {
    // A lone surrogate and a leading byte order mark are among these because plain UTF-8 encoding
    // and decoding would change them.
    const texts = ['sk-secret', '', '密钥 🔑', '\uFEFFmarked', 'half \uD83D', 'x'.repeat(100_000)]
    // Started together, these calls must share one key, or some texts would not open.
    const sealed = await Promise.all(texts.map(secrets.seal))
    equal(await Promise.all(sealed.map(secrets.open)), texts)
  },

  'a sealed text shows neither the text nor that two texts are equal': async () => {
    const sealed = await secrets.seal('sk-secret')
    equal([sealed.includes('sk-secret'), sealed.includes(bytesToHex(toBytes('sk-secret')))], [false, false])
    // A new nonce for each call makes equal texts differ once sealed.
    equal(sealed === (await secrets.seal('sk-secret')), false)
    equal([isSealed(sealed), isSealed('sk-secret')], [true, false])
  },

  'refuses what was changed, cut or never sealed': async () => {
    const sealed = await secrets.seal('sk-secret')
    const changed = sealed.slice(0, -1) + (sealed.endsWith('0') ? '1' : '0')
    // Two digits are one byte. Of 19 characters, 17 are the prefix, which leaves a single byte,
    // less than a nonce; 'zz' is not hexadecimal.
    for (const text of [changed, sealed.slice(0, -2), sealed.slice(0, 19), `${sealed}zz`, 'sk-secret']) {
      await fails(secrets.open(text), /SealedTextError unreadable/)
    }
  },
}
