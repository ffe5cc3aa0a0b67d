import { getRandomValues } from 'expo-crypto'
import { AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY, getItemAsync, setItemAsync } from 'expo-secure-store'
import { createSecrets } from './secrets'
import { textKeystore } from './text-keystore'
import type { SecretsPort } from './types'

const KEY_NAME = 'nimbrel.sealing-key'
// A reply that ends while the phone is locked must still be able to save.
const OPTIONS = { keychainAccessible: AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY }

export const secrets = createSecrets(
  textKeystore({
    read: () => getItemAsync(KEY_NAME, OPTIONS),
    write: (key) => setItemAsync(KEY_NAME, key, OPTIONS),
    randomBytes: (count) => getRandomValues(new Uint8Array(count)),
  }),
) satisfies SecretsPort
