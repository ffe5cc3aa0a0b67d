/** A port's cases by name. They know no test runner, so that they also run inside the browser app. */
export type Suite = Record<string, (surroundings: Surroundings) => Promise<void>>

export interface PlainFile {
  name: string
  mimeType: string
  text: string
}

/** What lies outside the app: the person, the system, the network. Whoever runs a suite plays them. */
export interface Surroundings {
  /** The origins of two servers of `echo-server.node.ts`. */
  echoOrigins(): Promise<[string, string]>
  setOnline(online: boolean): Promise<void>
  setForeground(foreground: boolean): Promise<void>
  /** What the person chooses in the next picker; no files means "cancel". */
  chooseInNextPicker(files: PlainFile[]): Promise<void>
  /** The files that have left the app since the last call. */
  takeSharedFiles(): Promise<Omit<PlainFile, 'mimeType'>[]>
  takeOpenedLinks(): Promise<string[]>
  takeHapticCount(): Promise<number>
}
