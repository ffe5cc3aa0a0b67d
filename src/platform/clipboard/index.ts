/*
 * Uses Expo's clipboard and turns a `false` from writing into an error, since the port returns no
 * result.
 */
import { getStringAsync, setStringAsync } from 'expo-clipboard'
import type { ClipboardPort } from './types'

export const clipboard = {
  readText: () => getStringAsync(),
  async writeText(text) {
    if (!(await setStringAsync(text))) throw new Error('The clipboard refused the text')
  },
} satisfies ClipboardPort
