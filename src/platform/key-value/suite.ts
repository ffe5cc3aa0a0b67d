/*
 * Checks that the lazily loaded key-value storage keeps awkward keys, runs overlapping calls in
 * the order they were made, and passes a failed load on to its callers.
 */
import { equal, fails } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { LazyAsyncStorageDriver } from './index'

export const keyValueSuite: Suite = {
  'keeps, lists and removes texts under any key': async () => {
    const storage = new LazyAsyncStorageDriver()
    const keys = ['', '@nimbrel/v1:metadata:a%20b', 'A', '__proto__', 'a', '键']
    for (const key of keys) await storage.setItem(key, key)
    // A new driver for each read shows that the text lies in the storage, not in the instance that
    // wrote it.
    for (const key of keys) equal(await new LazyAsyncStorageDriver().getItem(key), key)
    // The keys above are listed in the code unit order that `sort` gives. The storage must hold
    // nothing else when this case starts.
    equal((await storage.getAllKeys()).sort(), keys)
    for (const key of [...keys, 'never written']) await storage.removeItem(key)
    equal(await storage.getItem('a'), null)
    equal(await storage.getAllKeys(), [])
  },

  'calls made before the storage has loaded keep their order': async () => {
    const storage = new LazyAsyncStorageDriver()
    const answers = await Promise.all([
      storage.setItem('k', 'first'),
      storage.setItem('k', 'second'),
      storage.getItem('k'),
      storage.removeItem('k'),
      storage.getItem('k'),
    ])
    equal([answers[2], answers[4]], ['second', null])
  },

  'a failed load fails every call of that driver': async () => {
    let loads = 0
    const storage = new LazyAsyncStorageDriver(() => Promise.reject(new Error(`load ${++loads}`)))
    equal(loads, 0)
    // Both calls report load 1: the loader runs once, and its failure is kept for later calls.
    await fails(storage.getItem('k'), /load 1/)
    await fails(storage.setItem('k', 'v'), /load 1/)
  },
}
