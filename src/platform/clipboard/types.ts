export interface ClipboardPort {
  /** Empty when the clipboard holds no text. */
  readText(): Promise<string>
  writeText(text: string): Promise<void>
}
