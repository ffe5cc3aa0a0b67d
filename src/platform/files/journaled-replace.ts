import { KeyedQueue } from '@/core/async'
import { uniqueName } from '@/platform/environment/unique-name'
import { bytesOf } from './chunks'
import { parentOf } from './locate'
import type { FileDriver, Location } from './types'

/** A platform that can move a file only to a place where none is. */
export interface RenamingDriver extends Omit<FileDriver, 'replace' | 'recover'> {
  rename(from: Location, to: Location): Promise<void>
}

const JOURNAL: Location = ['temporary', 'replacing']

/**
 * Replaces a file in several steps that look like one: the old file is set aside beside a note of its place, and is
 * put back if the new one never arrives, at once or at the next start. `FileSystem` keeps readers out meanwhile.
 */
export function withJournaledReplace(driver: RenamingDriver): FileDriver {
  async function writeNote(entry: Location, place: Location): Promise<void> {
    await driver.makeDirectory(entry)
    const note = await driver.create([...entry, 'place'])
    try {
      await note.write(new TextEncoder().encode(JSON.stringify(place)), 0)
    } finally {
      await note.close(true)
    }
  }

  async function readNote(entry: Location): Promise<Location | undefined> {
    const note = await bytesOf(await driver.openReader([...entry, 'place']))
    try {
      return JSON.parse(new TextDecoder().decode(note))
    } catch {
      // A power cut can leave it empty. That may cost one file, but must not keep all others from opening.
      return undefined
    }
  }

  async function settle(entry: Location): Promise<void> {
    const old: Location = [...entry, 'old']
    if (await driver.stat(old)) {
      const place = await readNote(entry)
      if (!place || (await driver.stat(place))) await driver.remove(old)
      else {
        await driver.makeDirectory(parentOf(place))
        await driver.rename(old, place)
      }
    }
    await driver.remove(entry)
  }

  async function replace(from: Location, to: Location): Promise<void> {
    if (!(await driver.stat(to))) return driver.rename(from, to)
    const entry: Location = [...JOURNAL, uniqueName()]
    await writeNote(entry, to)
    try {
      await driver.rename(to, [...entry, 'old'])
      await driver.rename(from, to)
    } finally {
      await settle(entry)
    }
  }

  // Whoever looks into a folder waits for a replacement to end, and so never finds the gap in it.
  const queue = new KeyedQueue()
  return {
    ...driver,
    list: (location) => queue.run('folders', () => driver.list(location)),
    remove: (location) => queue.run('folders', () => driver.remove(location)),
    replace: (from, to) => queue.run('folders', () => replace(from, to)),
    async recover() {
      if (!(await driver.stat(JOURNAL))) return
      for (const { name } of await driver.list(JOURNAL)) await settle([...JOURNAL, name])
    },
  }
}
