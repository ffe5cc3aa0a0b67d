/*
 * Turns a place that holds one text into a keystore, with the 32-byte key written as 64
 * hexadecimal digits.
 */
import { gcm } from '@noble/ciphers/aes.js'
import { bytesToHex, hexToBytes } from '@noble/ciphers/utils.js'
import type { Cipher, Keystore } from './types'

const KEY_BYTES = 32

interface Safe extends Pick<Keystore, 'randomBytes'> {
  read(): Promise<string | null>
  write(key: string): Promise<void>
}

function cipherOf(key: Uint8Array): Cipher {
  return {
    // A new `gcm` for each text, as the library lets an instance encrypt only once.
    encrypt: async (nonce, plain) => gcm(key, nonce).encrypt(plain),
    decrypt: async (nonce, encrypted) => gcm(key, nonce).decrypt(encrypted),
  }
}

/** A keystore over a place that guards one text. */
export function textKeystore({ read, write, randomBytes }: Safe): Keystore {
  return {
    randomBytes,
    async load() {
      // A failed read is left to fail, so that it isn't taken for a missing key.
      const stored = await read()
      return stored ? cipherOf(hexToBytes(stored)) : null
    },
    async create() {
      const key = randomBytes(KEY_BYTES)
      // Stored before use: a text sealed with an unsaved key could not be opened after a restart.
      await write(bytesToHex(key))
      return cipherOf(key)
    },
  }
}
