import { bytesToHex, concatBytes, hexToBytes } from '@noble/ciphers/utils.js'
import { setUpOnce } from '@/core/async'
import { type Cipher, type Keystore, SealedTextError, type SecretsPort } from './types'

const PREFIX = 'nimbrel-sealed:1:'
const NONCE_BYTES = 12

/** Tells a sealed text from one that lies in the clear, without opening it. */
export function isSealed(text: string): boolean {
  return text.startsWith(PREFIX)
}

/** A sealed text is the prefix, then nonce and encrypted JSON in hexadecimal. JSON keeps what UTF-8 alone would lose. */
export function createSecrets(keystore: Keystore): SecretsPort {
  let known: Cipher | null = null

  async function existingCipher(): Promise<Cipher | null> {
    known ??= await keystore.load()
    return known
  }

  const sealingCipher = setUpOnce(async () => (await existingCipher()) ?? keystore.create())

  return {
    async seal(text) {
      const nonce = new Uint8Array(keystore.randomBytes(NONCE_BYTES))
      const encrypted = await (await sealingCipher()).encrypt(nonce, new TextEncoder().encode(JSON.stringify(text)))
      return PREFIX + bytesToHex(concatBytes(nonce, encrypted))
    },

    async open(sealed) {
      if (!isSealed(sealed)) throw new SealedTextError('unreadable')
      const cipher = await existingCipher()
      if (!cipher) throw new SealedTextError('no-key')
      try {
        const bytes = hexToBytes(sealed.slice(PREFIX.length))
        const plain = await cipher.decrypt(bytes.slice(0, NONCE_BYTES), bytes.slice(NONCE_BYTES))
        return JSON.parse(new TextDecoder().decode(plain))
      } catch {
        throw new SealedTextError('unreadable')
      }
    },
  }
}
