import type { Readable } from '@/core/async'
import type { DialogButton, OpenDialog } from './types'

export type ShowAlert = (
  title: string,
  message: string | undefined,
  buttons: { text: string; style: DialogButton['style']; onPress(): void }[],
  options: { cancelable: boolean; onDismiss(): void },
) => void

/** Shows each open dialog as an alert of the system. Gives a function that shows the open one once more. */
export function showAsAlerts(open: Readable<OpenDialog | null>, alert: ShowAlert): () => void {
  let latest = 0

  function show(): void {
    const dialog = open.getSnapshot()
    if (!dialog) return
    const showing = ++latest
    alert(
      dialog.title,
      dialog.message,
      dialog.buttons.map(({ label, answer, style }) => ({ text: label, style, onPress: () => dialog.answer(answer) })),
      {
        cancelable: dialog.dismissible !== false,
        // An alert that only made room for its own repetition has not been answered.
        onDismiss: () => showing === latest && dialog.answer('cancel'),
      },
    )
  }

  open.subscribe(show)
  return show
}
