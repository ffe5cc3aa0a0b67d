/*
 * Checks the pickers by what they return for a prepared choice. A case first sets what the next
 * picker will be given, then calls that picker and reads each file to its end. Each picker call
 * needs its own choice, set beforehand.
 */
import { bytesOf } from '@/platform/files/chunks'
import { equal, toText } from '@/platform/suites/checks'
import type { PlainFile, Suite } from '@/platform/suites/types'
import { pickers } from './index'
import type { PickedFile } from './types'

const photo = (text: string): PlainFile => ({ name: `${text}.png`, mimeType: 'image/png', text })

/**
 * Gives the same shape as `PlainFile`, so the chosen objects also serve as the expected result.
 */
function contents(picked: PickedFile[]) {
  return Promise.all(
    picked.map(async ({ name, mimeType, openReader }) => ({
      name,
      mimeType,
      text: toText(await bytesOf(await openReader())),
    })),
  )
}

export const pickersSuite: Suite = {
  'gives the chosen files with name, type, size and content': async ({ chooseInNextPicker }) => {
    const chosen = [
      { name: '笔记.txt', mimeType: 'text/plain', text: '雨' },
      { name: 'empty.json', mimeType: 'application/json', text: '' },
    ]
    await chooseInNextPicker(chosen)
    const picked = await pickers.pickFiles({ mimeTypes: ['text/*', 'application/json'], multiple: true })
    // Sizes count bytes, not characters: '雨' takes three bytes in UTF-8, and the empty file has 0.
    equal([await contents(picked), picked.map((file) => file.size)], [chosen, [3, 0]])
  },

  'gives no more photos than were asked for': async ({ chooseInNextPicker }) => {
    await chooseInNextPicker([photo('a'), photo('b'), photo('c')])
    // Three are chosen at a limit of 2, and the first two come back in order.
    equal(await contents(await pickers.pickPhotos({ limit: 2, quality: 1 })), [photo('a'), photo('b')])
    // Asked before `takePhoto`, as the port requires.
    equal(await pickers.requestAccess('camera'), true)
    await chooseInNextPicker([photo('d')])
    equal(await contents(await pickers.takePhoto({ quality: 1 })), [photo('d')])
  },

  'a cancelled picker gives nothing': async ({ chooseInNextPicker }) => {
    await chooseInNextPicker([])
    equal(await pickers.pickFiles({ mimeTypes: [], multiple: false }), [])
  },
}
