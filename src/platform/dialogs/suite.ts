/*
 * Checks how dialogs take turns and take answers, tapping through `dialogToDraw` as a drawn dialog
 * would.
 */
import { equal, eventually } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { dialogs, dialogToDraw } from './index'

const buttons = [
  { label: 'Keep', answer: 'keep' },
  { label: 'Delete', answer: 'delete', style: 'destructive' },
] as const

async function shown(title: string) {
  // Waits for the title, because a dialog opens only after those before it are answered.
  await eventually(() => dialogToDraw.getSnapshot()?.title, title)
  return dialogToDraw.getSnapshot()
}

export const dialogsSuite: Suite = {
  'dialogs take turns, and a second tap answers neither the same nor the next one': async () => {
    const answers = Promise.all([dialogs.ask({ title: 'first', buttons }), dialogs.ask({ title: 'second', buttons })])
    const first = await shown('first')
    first?.answer('keep')
    first?.answer('delete')
    const second = await shown('second')
    // `first` belongs to a dialog that is already settled; this tap must not reach the second one,
    // which is open now.
    first?.answer('delete')
    second?.dismiss()
    equal(await answers, ['keep', 'cancel'])
    // The store is emptied before `ask` resolves, so this needs no waiting.
    equal(dialogToDraw.getSnapshot(), null)
  },

  'a dialog that must be answered stays': async () => {
    const answer = dialogs.ask({ title: 'stays', buttons, dismissible: false })
    const dialog = await shown('stays')
    dialog?.dismiss()
    dialog?.answer('delete')
    equal(await answer, 'delete')
  },
}
