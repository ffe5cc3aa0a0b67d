/** Seals texts with a key that stays on this device and never leaves the port. */
export interface SecretsPort {
  seal(text: string): Promise<string>
  /** Fails with `SealedTextError`. Any other failure is the keystore's, and may be over at the next try. */
  open(sealed: string): Promise<string>
}

const PROBLEMS = {
  'no-key': 'This device has no key to open sealed texts with',
  unreadable: 'The sealed text is damaged, or was sealed with another key',
}

export class SealedTextError extends Error {
  override name = 'SealedTextError'
  readonly code: keyof typeof PROBLEMS

  constructor(code: keyof typeof PROBLEMS) {
    super(PROBLEMS[code])
    this.code = code
  }
}

export type Bytes = Uint8Array<ArrayBuffer>

/** AES-256-GCM under the device's key. */
export interface Cipher {
  encrypt(nonce: Bytes, plain: Bytes): Promise<Uint8Array>
  decrypt(nonce: Bytes, encrypted: Bytes): Promise<Uint8Array>
}

/** What a platform provides. */
export interface Keystore {
  /** Null only where there certainly is no key: a keystore that can't be read now must fail. */
  load(): Promise<Cipher | null>
  /** Makes a key, and ends once it is stored. */
  create(): Promise<Cipher>
  randomBytes(count: number): Uint8Array
}
