/*
 * Checks that texts with NUL or the escape character pass through SQLite unharmed.
 */
import { expect, test } from 'vitest'
import { keepingNul } from './bindings'
import { createMemoryConnections } from './index.node'

test.each(['a\0b\0', '\uFDD00', '\uFDD01', '\uFDD0\0\uFDD0'])('%j reaches SQLite without NUL, and comes back', (text) =>
  createMemoryConnections().use('a.db', async (plain) => {
    const keeping = keepingNul(plain)
    await keeping.executeScript('CREATE TABLE t (text)')
    await keeping.runStatement('INSERT INTO t VALUES (?)', [text])
    expect((await plain.getFirstRow('SELECT text FROM t', []))?.text).not.toContain('\0')
    // The parameter is escaped like the stored text, so the comparison still matches.
    expect(await keeping.getFirstRow('SELECT text FROM t WHERE text = ?', [text])).toEqual({ text })
    expect(await keeping.getAllRows('SELECT text FROM t WHERE text = ?', [text])).toEqual([{ text }])
  }),
)
