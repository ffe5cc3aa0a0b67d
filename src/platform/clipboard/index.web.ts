/*
 * Uses the browser's clipboard; if the browser denies access, the promise rejects.
 */
import type { ClipboardPort } from './types'

export const clipboard = {
  readText: () => navigator.clipboard.readText(),
  writeText: (text) => navigator.clipboard.writeText(text),
} satisfies ClipboardPort
