/*
 * Keeps an AES-GCM key in IndexedDB and encrypts with it through Web Crypto. The secrets call
 * `load` first, and `create` only when that gave null. The key stays a `CryptoKey` object
 * throughout, so its bytes never pass through this code.
 */
import { askToKeepStorage } from '@/platform/environment/keep-storage.web'
import { createSecrets } from './secrets'
import type { Cipher, Keystore } from './types'

const DATABASE = 'nimbrel-secrets'
const KEYS = 'keys'
const KEY_NAME = 'sealing'
const name = 'AES-GCM'

function openDatabase(): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = indexedDB.open(DATABASE, 1)
    // Runs when the database is first made, so the store can't exist yet.
    request.onupgradeneeded = () => request.result.createObjectStore(KEYS)
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

async function withKeys<T>(mode: IDBTransactionMode, ask: (keys: IDBObjectStore) => IDBRequest<T>): Promise<T> {
  const database = await openDatabase()
  return new Promise<T>((resolve, reject) => {
    const transaction = database.transaction(KEYS, mode, { durability: 'strict' })
    const request = ask(transaction.objectStore(KEYS))
    // Waits for the transaction, not just the request: a write counts as stored only once it has
    // committed.
    transaction.oncomplete = () => resolve(request.result)
    // A failed request aborts its transaction, so its error ends up here too.
    transaction.onabort = () => reject(transaction.error)
  }).finally(() => database.close())
}

function cipherOf(key: CryptoKey): Cipher {
  return {
    encrypt: async (iv, plain) => new Uint8Array(await crypto.subtle.encrypt({ name, iv }, key, plain)),
    decrypt: async (iv, encrypted) => new Uint8Array(await crypto.subtle.decrypt({ name, iv }, key, encrypted)),
  }
}

export const secrets = createSecrets({
  async load() {
    const key = await withKeys<CryptoKey | undefined>('readonly', (keys) => keys.get(KEY_NAME))
    return key ? cipherOf(key) : null
  },
  async create() {
    // The key can't be exported, yet IndexedDB can still store the object.
    const extractable = false
    const key = await crypto.subtle.generateKey({ name, length: 256 }, extractable, ['encrypt', 'decrypt'])
    // `add` fails when the name is taken, so a key that another tab stored meanwhile is not
    // overwritten.
    await withKeys('readwrite', (keys) => keys.add(key, KEY_NAME))
    askToKeepStorage()
    return cipherOf(key)
  },
  randomBytes: (count) => crypto.getRandomValues(new Uint8Array(count)),
} satisfies Keystore)
