// biome-ignore lint/style/noRestrictedImports: this is the one place that calls it
import { Alert } from 'react-native'
import { type Readable, Store } from '@/core/async'
import { DialogQueue } from './dialog-queue'
import type { DialogsPort, OpenDialog } from './types'

const queue = new DialogQueue()

queue.subscribe(() => {
  const dialog = queue.getSnapshot()
  if (!dialog) return
  Alert.alert(
    dialog.title,
    dialog.message,
    dialog.buttons.map(({ label, answer, style }) => ({ text: label, style, onPress: () => dialog.answer(answer) })),
    // Android also takes an alert down unasked; the queue must move on then.
    { cancelable: dialog.dismissible !== false, onDismiss: () => dialog.answer('cancel') },
  )
})

export const dialogs: DialogsPort = queue

/** The system draws the phone's dialogs, so the kit never has one. */
export const dialogToDraw: Readable<OpenDialog | null> = new Store(null)
