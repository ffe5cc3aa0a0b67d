/*
 * Describes how `files` must behave on every platform, as named checks that a test runner or an
 * app can run. It uses only the port, so the same checks fit any driver. Most of them work in a
 * fresh folder under the documents, which is removed at the end. Many start several calls without
 * waiting in between, since the order of turns is part of what is promised.
 */
import { uniqueName } from '@/platform/environment/unique-name'
import { equal, fails, toBytes, toText } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { chunksOf } from './chunks'
import type { FilePath, FileSystemPort } from './types'

export function filesSuite(files: FileSystemPort): Suite {
  const textAt = async (path: FilePath) => toText(await files.read(path))

  // Wraps a check in a folder with a unique name. The removal afterwards is a check as well: a
  // folder must go with all that is in it.
  const inFolder = (run: (at: (name: string) => FilePath) => Promise<void>) => async () => {
    const folder: FilePath = `documents/${uniqueName()}`
    await run((name) => `${folder}/${name}`)
    await files.remove(folder)
    equal(await files.stat(folder), null)
  }

  async function readerAt(path: FilePath) {
    const reader = await files.openReader(path)
    if (!reader) throw new Error(`No reader for ${path}`)
    return reader
  }

  return {
    'writes, describes and lists files, and makes their folders': inFolder(async (at) => {
      // The name has characters that mean something in a URI, and some outside ASCII. The text is
      // longer than its successor, so an overwrite that left the old tail would show.
      await files.write(at('a/b/文 件%20#?.txt'), toBytes('a longer text'))
      // A view into a larger buffer. Only its 5 bytes may be written, not the dashes around them.
      await files.write(at('a/b/文 件%20#?.txt'), toBytes('--short--').subarray(2, 7))
      await files.write(at('a/empty'), new Uint8Array())
      await files.makeDirectory(at('a/Z'))
      // Making a folder that exists is no failure.
      await files.makeDirectory(at('a/Z'))
      equal([await textAt(at('a/b/文 件%20#?.txt')), await textAt(at('a/empty'))], ['short', ''])
      equal(await files.list(at('a/b')), [{ name: '文 件%20#?.txt', kind: 'file' }])
      // Names are sorted by character code, so the capital `Z` comes before `b`.
      equal(await files.list(at('a')), [
        { name: 'Z', kind: 'directory' },
        { name: 'b', kind: 'directory' },
        { name: 'empty', kind: 'file' },
      ])
      const info = await files.stat(at('a/b/文 件%20#?.txt'))
      equal(info?.kind === 'file' && [info.size, Math.abs(info.modifiedAt - Date.now()) < 60_000], [5, true])
    }),

    'what is missing is no failure': inFolder(async (at) => {
      await files.write(at('file'), toBytes('x'))
      // The last path leads through a file, which platforms report differently from a name that is
      // missing.
      for (const path of [at('none'), at('none/below'), at('file/below')]) {
        equal([await files.stat(path), await files.read(path), await files.openReader(path)], [null, null, null])
        equal(await files.list(path), [])
        await files.remove(path)
      }
    }),

    'a streamed file shows only when it is whole': inFolder(async (at) => {
      await files.write(at('f'), toBytes('old'))
      const writer = await files.openWriter(at('f'))
      // Neither write waits for the other, yet they must append in the order of the calls: dots at
      // 0 to 3, `body` at 4 to 7.
      await Promise.all([writer.write(toBytes('....')), writer.write(toBytes('body'))])
      // Replaces the dots and leaves the size at 8, so the `!` lands at offset 8.
      await writer.write(toBytes('head'), 0)
      await writer.write(toBytes('!'))
      // An open writer doesn't hold the path's turn, so the old file can still be read.
      equal(await textAt(at('f')), 'old')
      await writer.close()
      // Aborting after a close must not undo it.
      await writer.abort()
      equal(await textAt(at('f')), 'headbody!')
      await fails(writer.write(toBytes('late')), /FileError closed/)
    }),

    'a write that is aborted or breaks off leaves the old file and no scratch': inFolder(async (at) => {
      // Fails after its first chunk, when the scratch file already has content.
      async function* brokenOff() {
        yield toBytes('new')
        throw new Error('source failed')
      }
      await files.write(at('f'), toBytes('old'))
      // Compared with what was there before, not with an empty list: the phone's journal folder
      // can remain from an earlier replacement.
      const scratch = await files.list('temporary')
      await fails(files.write(at('f'), brokenOff()), /source failed/)
      const writer = await files.openWriter(at('f'))
      await writer.write(toBytes('new'))
      await writer.abort()
      await fails(writer.close(), /FileError closed/)
      equal(await textAt(at('f')), 'old')
      equal(await files.list('temporary'), scratch)
    }),

    'reads by position and in pieces': inFolder(async (at) => {
      // The pattern repeats every 251 bytes, and the chunk size of 65,536 is no multiple of that,
      // so a chunk from the wrong place would show.
      const bytes = Uint8Array.from({ length: 200_000 }, (_, index) => index % 251)
      await files.write(at('f'), bytes)
      const reader = await readerAt(at('f'))
      // Three reads at once on one reader must not disturb each other's position. The second
      // crosses the end and gets 2 bytes; the third starts past it and gets none.
      const pieces = await Promise.all([reader.read(70_000, 3), reader.read(199_998, 9), reader.read(300_000, 9)])
      equal(pieces, [bytes.slice(70_000, 70_003), bytes.slice(199_998), new Uint8Array()])
      // Copies the file in four chunks. `chunksOf` closes the reader, so the check doesn't.
      await files.write(at('copy'), chunksOf(reader))
      equal(await files.read(at('copy')), bytes)
    }),

    'a reader never sees the file that replaced its own': inFolder(async (at) => {
      await files.write(at('f'), toBytes('old'))
      const reader = await readerAt(at('f'))
      await files.write(at('f'), toBytes('new'))
      // A reader may fail once its file has been replaced, and that passes too. What it must not
      // do is return the new bytes.
      equal(await reader.read(0, 3).then(toText, () => 'old'), 'old')
      await reader.close()
    }),

    'calls on one path keep their order': inFolder(async (at) => {
      // The first text is by far the longest, so later calls would be likely to overtake it if
      // they didn't wait their turn.
      const texts = ['x'.repeat(500_000), 'second', 'third']
      const calls = texts.flatMap((text) => [files.write(at('f'), toBytes(text)), textAt(at('f'))])
      // Writes answer undefined, which the filter drops, leaving the three texts that were read.
      equal((await Promise.all(calls)).filter(Boolean), texts)
    }),

    'moves a file, over another only when asked to': inFolder(async (at) => {
      // Starts in the cache, so the move also crosses from one area to another.
      const source: FilePath = `cache/${uniqueName()}`
      await files.write(source, toBytes('new'))
      await files.write(at('f'), toBytes('old'))
      await fails(files.move(source, at('f'), { overwrite: false }), /FileError exists/)
      await fails(files.move(at('none'), at('f'), { overwrite: true }), /FileError missing/)
      // Moving a file onto itself must leave it as it is.
      await files.move(at('f'), at('f'), { overwrite: true })
      equal([await textAt(source), await textAt(at('f'))], ['new', 'old'])
      await files.move(source, at('f'), { overwrite: true })
      // The folder `deep` doesn't exist yet; the move has to make it.
      await files.move(at('f'), at('deep/g'), { overwrite: false })
      equal([await textAt(source), await textAt(at('f')), await textAt(at('deep/g'))], [null, null, 'new'])
    }),

    'a file never takes the place of a folder': inFolder(async (at) => {
      await files.write(at('folder/kept'), toBytes('kept'))
      await fails(files.write(at('folder'), toBytes('x')), /FileError exists/)
      equal(await textAt(at('folder/kept')), 'kept')
    }),

    'a move keeps its place among the calls on both of its paths': inFolder(async (at) => {
      // All six calls are made at once. The text goes to `a`, moves to `b` and comes back, and
      // each read must see the state at its own place in that order.
      const calls = await Promise.all([
        files.write(at('a'), toBytes('text')),
        files.move(at('a'), at('b'), { overwrite: true }),
        textAt(at('a')),
        textAt(at('b')),
        files.move(at('b'), at('a'), { overwrite: true }),
        textAt(at('a')),
      ])
      equal(calls, [undefined, undefined, null, 'text', undefined, 'text'])
    }),

    'a file that is being replaced is always listed': inFolder(async (at) => {
      await files.write(at('d/f'), toBytes('old'))
      let replacing = true
      const replaced = files.write(at('d/f'), toBytes('new')).finally(() => {
        replacing = false
      })
      // The folder and the file are different paths with separate turns, so listings can run in
      // the middle of the replacement. None may find the name missing or doubled.
      while (replacing) equal(await files.list(at('d')), [{ name: 'f', kind: 'file' }])
      await replaced
    }),

    'neither the databases nor a whole area can be removed': async () => {
      // A bare area is refused by `remove` itself, the databases' folder by `locate`, whatever the
      // case of its letters.
      for (const path of ['documents', 'documents/SQLite', 'documents/sqlite/main.db'] as const) {
        await fails(files.remove(path), /FileError invalid-path/)
      }
    },

    'no path leads out of its area': async () => {
      // Covers dot names, an empty name, a backslash, a null character, an absolute path and an
      // unknown area.
      const paths = ['documents/../x', 'documents/./x', 'documents//x', 'cache/a\\b', 'cache/a\0', '/etc/x', 'other/x']
      for (const path of paths as FilePath[]) {
        await fails(files.write(path, toBytes('x')), /FileError invalid-path/)
        // Here the bad path is the source, which `move` checks apart from its target. It must be
        // refused as invalid, not reported as missing.
        await fails(files.move(path, 'cache/x', { overwrite: true }), /FileError invalid-path/)
        await fails(files.remove(path), /FileError invalid-path/)
      }
    },
  }
}
