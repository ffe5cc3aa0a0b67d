let asked = false

/** Call after a confirmed write: without this, a browser may clear the origin's data when its disk runs short. */
export function askToKeepStorage(): void {
  if (asked) return
  asked = true
  // A refusal changes nothing that the app could act on.
  navigator.storage.persist?.().catch(() => {})
}
