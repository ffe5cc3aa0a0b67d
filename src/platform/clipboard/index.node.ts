/*
 * Keeps the clipboard's text in a variable of this process, empty at first.
 */
import type { ClipboardPort } from './types'

let held = ''

export const clipboard = {
  readText: async () => held,
  async writeText(text) {
    held = text
  },
} satisfies ClipboardPort
