/*
 * Plays the person, the system and the network for the suites under Node. It sets state that the
 * Node forms of the ports export, and empties the lists that they export. That state belongs to
 * the modules, so it carries over from one case to the next.
 */
import { foreground } from '@/platform/app-state/index.node'
import { playedHaptics } from '@/platform/haptics/index.node'
import { openedLinks } from '@/platform/links/index.node'
import { online } from '@/platform/network-state/index.node'
import { nextChoices } from '@/platform/pickers/index.node'
import { sharedFiles } from '@/platform/sharing/index.node'
import { startEchoServer } from './echo-server.node'
import type { Surroundings } from './types'

export const nodeSurroundings: Surroundings = {
  // Each call starts two more servers, whose different ports make them different origins.
  echoOrigins: async () => [(await startEchoServer()).origin, (await startEchoServer()).origin],
  setOnline: async (value) => online.set(value),
  setForeground: async (value) => foreground.set(value),
  async chooseInNextPicker(files) {
    nextChoices.push(files.map(({ name, mimeType, text }) => new File([text], name, { type: mimeType })))
  },
  // `splice(0)` empties the shared list in place, so a second call straight after gives `[]`.
  takeSharedFiles: async () =>
    sharedFiles.splice(0).map(({ name, bytes }) => ({ name, text: new TextDecoder().decode(bytes) })),
  takeOpenedLinks: async () => openedLinks.splice(0),
  takeHapticCount: async () => playedHaptics.splice(0).length,
}
