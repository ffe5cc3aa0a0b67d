/** Whether the app is in the foreground. */
export interface AppStateSource {
  getCurrent(): boolean
  subscribe(listener: (foreground: boolean) => void): () => void
}
