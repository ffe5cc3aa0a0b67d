/** All callers share one run of `setUp`. A failed run is forgotten, so that the next caller starts another. */
export function setUpOnce<T>(setUp: () => Promise<T>): () => Promise<T> {
  let run: Promise<T> | undefined
  return () => {
    run ??= setUp().catch((error: unknown) => {
      run = undefined
      throw error
    })
    return run
  }
}
