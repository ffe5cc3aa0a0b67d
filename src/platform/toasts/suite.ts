/*
 * Cases for the toasts, run on the one queue that the app itself uses. They compare the whole list
 * of labels, so each case has to leave the queue empty for the next.
 */
import { sleep } from '@/core/async'
import { equal, eventually } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { toasts } from './index'

const labels = () => toasts.getSnapshot().map((toast) => toast.label)

export const toastsSuite: Suite = {
  'a toast goes after its time, or when it is hidden, and says so once': async () => {
    const hidden: string[] = []
    const id = toasts.show({ label: 'stays', duration: 'persistent', onHide: () => hidden.push('stays') })
    toasts.show({ label: 'goes', duration: 5, onHide: () => hidden.push('goes') })
    equal(labels(), ['stays', 'goes'])
    await eventually(labels, ['stays'])
    toasts.hide(id)
    // The second call finds no toast, and `hidden` must not get "stays" twice.
    toasts.hide(id)
    equal([labels(), hidden], [[], ['goes', 'stays']])
  },

  'a toast takes the place of one with its id, but not its timer': async () => {
    toasts.show({ id: 'same', label: 'old', duration: 5 })
    toasts.show({ id: 'same', label: 'new', duration: 'persistent' })
    // 30 ms is well past the 5 ms of the old toast, whose timer would have fired by now.
    await sleep(30)
    equal(labels(), ['new'])
    toasts.hide('same')
  },
}
