import { equal, eventually } from './checks'

interface Switch {
  getCurrent(): boolean | Promise<boolean>
  subscribe(listener: (on: boolean) => void): () => void
}

/** A yes-or-no state of the device that starts as yes: it is read right, and told to whoever still listens. */
export async function checkSwitch(source: Switch, set: (on: boolean) => Promise<void>): Promise<void> {
  const leaving: boolean[] = []
  const staying: boolean[] = []
  const leave = source.subscribe((on) => leaving.push(on))
  const finish = source.subscribe((on) => staying.push(on))
  equal(await source.getCurrent(), true)
  await set(false)
  await eventually(() => staying, [false])
  equal(await source.getCurrent(), false)
  leave()
  await set(true)
  await eventually(() => staying, [false, true])
  equal(leaving, [false])
  finish()
}
