/*
 * Tests the journaled replacement over Node's files, with a rename that refuses to overwrite. The
 * shared suite covers ordinary use. After that, driver calls are made to fail at one step after
 * another while a file is being replaced, and a new `FileSystem` over the same folder plays the
 * restart. The last cases begin with a journal entry written by hand.
 */
import { join } from 'node:path'
import { describe, expect, test } from 'vitest'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { uniqueName } from '@/platform/environment/unique-name'
import { toBytes, toText } from '@/platform/suites/checks'
import { nodeSurroundings } from '@/platform/suites/surroundings.node'
import { FileSystem } from './file-system'
import { type RenamingDriver, withJournaledReplace } from './journaled-replace'
import { nodeFileDriver } from './node-driver.node'
import { filesSuite } from './suite'

/** Node's files with the phone's limit: a move never overwrites. */
function phoneLikeDriver(): RenamingDriver {
  // Each driver has a root of its own, so no run sees the files of another.
  const root = join(dataDirectory(), uniqueName())
  const { replace, ...driver } = nodeFileDriver(() => root)
  return {
    ...driver,
    async rename(from, to) {
      if (await driver.stat(to)) throw new Error('The target exists')
      await replace(from, to)
    },
  }
}

const filesOver = (driver: RenamingDriver) => new FileSystem(withJournaledReplace(driver))

/** `fails` is asked before each call of the driver, with the call's number. */
function faulty(driver: RenamingDriver, fails: (call: number) => boolean): RenamingDriver {
  let calls = 0
  return new Proxy(driver, {
    get: (target, name) => {
      const method = Reflect.get(target, name)
      // The count runs across all of the driver's methods. Writing to and closing a created file
      // go through its own object and aren't counted.
      return method && ((...args: unknown[]) => (fails(calls++) ? Promise.reject(new Error('fault')) : method(...args)))
    },
  })
}

describe('the files suite', () => {
  const suite = filesSuite(filesOver(phoneLikeDriver()))
  test.each(Object.entries(suite))('%s', (_name, run) => run(nodeSurroundings))
})

test.each([
  ['the app is killed', (call: number, step: number) => call >= step],
  ['one call fails', (call: number, step: number) => call === step],
])('the old or the new file is there, whole, at whichever step %s', async (_name, fails) => {
  const found = new Set<string | null>()
  // Tries step 0, 1, 2 and so on, until a run ends without ever making the call of that number. In
  // that last run nothing fails.
  for (let step = 0, reached = true; reached; step++) {
    const driver = phoneLikeDriver()
    await filesOver(driver).write('documents/f', toBytes('old'))
    reached = false
    const stopping = faulty(driver, (call) => {
      reached ||= call === step
      return fails(call, step)
    })
    const written = await filesOver(stopping)
      .write('documents/f', toBytes('new'))
      .then(
        () => true,
        () => false,
      )

    // Goes over the driver without faults. Its first call runs the recovery before it reads.
    const restarted = filesOver(driver)
    const text = toText(await restarted.read('documents/f'))
    // A write that reports failure may leave either text: the new file can be in place already
    // when the tidying up after it fails.
    if (written) expect(text).toBe('new')
    expect(await restarted.list('temporary')).toEqual([])
    found.add(text)
  }
  // A lost file would add null here. Both texts must turn up, the old one first, since step 0
  // fails before anything has changed.
  expect([...found]).toEqual(['old', 'new'])
})

test.each([
  ['its folder is gone', '["cache","emptied","f"]', 'old'],
  ['its note is empty', '', null],
])('a replacement left half done keeps no other file from opening when %s', async (_name, note, restored) => {
  const driver = phoneLikeDriver()
  const killed = filesOver(driver)
  await killed.write('documents/other', toBytes('kept'))
  // Builds what a kill between the two renames leaves behind: the old file set aside, beside the
  // note of its place.
  await killed.write('temporary/replacing/entry/place', toBytes(note))
  await killed.write('temporary/replacing/entry/old', toBytes('old'))

  const restarted = filesOver(driver)
  expect(toText(await restarted.read('documents/other'))).toBe('kept')
  expect(toText(await restarted.read('cache/emptied/f'))).toBe(restored)
})
