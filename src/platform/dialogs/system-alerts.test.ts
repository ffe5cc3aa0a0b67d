/*
 * Plays the system's part with a fake alert, for a dialog whose alert is shown twice before it is
 * answered.
 */
import { expect, test, vi } from 'vitest'
import { DialogQueue } from './dialog-queue'
import { type ShowAlert, showAsAlerts } from './system-alerts'

test('an alert that is shown again is answered by the new one, and the next dialog follows', async () => {
  const queue = new DialogQueue()
  const alert = vi.fn<ShowAlert>()
  const showAgain = showAsAlerts(queue, alert)
  const buttons = [{ label: 'Delete', answer: 'delete' }]
  const answers = Promise.all([queue.ask({ title: 'first', buttons }), queue.ask({ title: 'second', buttons })])
  await expect.poll(() => alert).toHaveBeenCalledOnce()

  showAgain()
  // This dismissal belongs to showing 1 while the latest is 2, so it must not cancel the dialog.
  alert.mock.calls[0]?.[3].onDismiss()
  alert.mock.calls[1]?.[2][0]?.onPress()
  await expect.poll(() => alert.mock.calls.map(([title]) => title)).toEqual(['first', 'first', 'second'])
  // Here the alert is the latest one, so its dismissal counts as `cancel`.
  alert.mock.calls[2]?.[3].onDismiss()
  expect(await answers).toEqual(['delete', 'cancel'])
})
