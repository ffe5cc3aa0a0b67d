/*
 * Builds the tests that a connection factory has to pass, whatever platform is behind it. Most run
 * on a fresh file with a `notes` table, which is removed afterwards even when the test fails.
 * Database objects are made by name as needed, since those of one name share a connection and a
 * queue. Errors that come from SQLite are matched by their text, as a worker passes on nothing
 * else of them.
 */
import { sleep } from '@/core/async'
import { uniqueName } from '@/platform/environment/unique-name'
import { equal, fails } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import type { SQLiteConnectionFactory } from './connection-factory'
import { LazyMobileSQLiteDatabase } from './lazy-database'
import type { MobileSQLiteDatabasePort, SQLiteTransaction } from './types'

const INSERT = 'INSERT INTO notes (id) VALUES (?)'
const insert = (id: string) => ({ sql: INSERT, params: [id] })

async function ids(database: SQLiteTransaction): Promise<string[]> {
  // The text key leaves `rowid` a number of its own, so the ids come in the order they were
  // inserted.
  const rows = await database.getAllRows<{ id: string }>('SELECT id FROM notes ORDER BY rowid')
  return rows.map((row) => row.id)
}

export function sqliteSuite(connections: SQLiteConnectionFactory): Suite {
  const named = (databaseName: string) => new LazyMobileSQLiteDatabase(connections, { databaseName })

  // Returns a function, so no file is made before the test is run.
  const withNotes = (run: (database: MobileSQLiteDatabasePort, name: string) => Promise<void>) => async () => {
    const name = `${uniqueName()}.db`
    try {
      // `value` has no declared type, so SQLite stores what it is given without converting it.
      await named(name).executeScript(
        'CREATE TABLE notes (id TEXT PRIMARY KEY, value); CREATE INDEX i ON notes (value)',
      )
      await run(named(name), name)
    } finally {
      // Removing closes the connection too, so the tests needn't do it.
      await connections.remove(name)
    }
  }

  return {
    'a transaction that fails halfway leaves nothing': withNotes(async (database) => {
      const failure = new RangeError('halfway')
      const thrown = await database
        .withExclusiveTransaction(async (transaction) => {
          await transaction.runStatement(INSERT, ['a'])
          equal(await ids(transaction), ['a'])
          throw failure
        })
        .catch((error: unknown) => error)
      // The very same error object must arrive, not a copy with its text.
      equal(thrown === failure, true)
      equal(await ids(database), [])
    }),

    'a batch or a script that fails halfway leaves nothing': withNotes(async (database) => {
      function* brokenOff() {
        yield insert('a')
        throw new Error('no more statements')
      }
      // The third statement repeats the first one's key, so two rows have been written when it
      // fails.
      await fails(database.runBatch([insert('a'), insert('b'), insert('a')]), /UNIQUE constraint/)
      await fails(database.runBatch(brokenOff()), /no more statements/)
      // The script stops after its BEGIN and never gets to COMMIT, which leaves a transaction open
      // for the factory to roll back.
      await fails(database.executeScript("BEGIN; INSERT INTO notes (id) VALUES ('a'); nonsense; COMMIT"), /syntax/)
      // BEGIN fails inside a transaction, so this also shows that none of the failures above left
      // one open.
      equal(await database.runBatch([insert('c')]), { applied: true })
      equal(await ids(database), ['c'])
    }),

    'a commit that fails leaves nothing': withNotes(async (database) => {
      // A deferred key is checked at COMMIT, not at the INSERT. Foreign keys are switched on here
      // because a platform may open its connections without them.
      await database.executeScript(
        'PRAGMA foreign_keys = ON; CREATE TABLE links (id REFERENCES notes (id) DEFERRABLE INITIALLY DEFERRED)',
      )
      // No note 'b' exists, so both inserts pass and the COMMIT itself fails.
      await fails(database.runBatch([insert('a'), { sql: "INSERT INTO links VALUES ('b')" }]), /FOREIGN KEY/)
      equal(await ids(database), [])
    }),

    'work that goes on after SQLite rolled back writes nothing': withNotes(async (database) => {
      const transaction = database.withExclusiveTransaction(async (inside) => {
        await inside.runStatement(INSERT, ['a'])
        // The first statement makes SQLite drop the whole transaction, 'a' included. The second
        // would then be committed alone, so it must be refused. `allSettled` hides both errors
        // from the work, and yet the transaction has to fail.
        await Promise.allSettled([
          inside.runStatement("INSERT OR ROLLBACK INTO notes (id) VALUES ('a')"),
          inside.runStatement(INSERT, ['b']),
        ])
      })
      await fails(transaction, /UNIQUE constraint/)
      equal(await ids(database), [])
    }),

    'work may recover from a refused statement, but not outlive its transaction': withNotes(async (database) => {
      const kept = await database.withExclusiveTransaction(async (transaction) => {
        await transaction.runStatement(INSERT, ['a'])
        // An ordinary constraint error undoes only its own statement, so 'a' stays and 'b' can
        // follow.
        await fails(transaction.runStatement(INSERT, ['a']), /UNIQUE constraint/)
        await transaction.runStatement(INSERT, ['b'])
        return transaction
      })
      // The object was carried out of its transaction, and a write through it now would belong to
      // none.
      await fails(kept.runStatement(INSERT, ['c']), /has ended/)
      equal(await ids(database), ['a', 'b'])
    }),

    'a batch runs only when its check finds the expected value': withNotes(async (database) => {
      const check = { sql: 'SELECT value FROM notes WHERE id = ?', params: ['head'] }
      const head = { sql: "INSERT INTO notes VALUES ('head', 7)" }
      // There is no row 'head' yet, so the check finds null, which is not 0.
      equal(await database.runBatch([insert('x')], { ...check, expected: 0 }), { applied: false, found: null })
      equal(await database.runBatch([head], { ...check, expected: null }), { applied: true })
      // The batch before stored 7, so null is no longer right and 'y' isn't written.
      equal(await database.runBatch([insert('y')], { ...check, expected: null }), { applied: false, found: 7 })
      equal(await database.runBatch([insert('z')], { ...check, expected: 7 }), { applied: true })
      equal(await ids(database), ['head', 'z'])
    }),

    'all users of a file share one queue, and none falls into a foreign transaction': withNotes(
      async (database, name) => {
        const failing = database.withExclusiveTransaction(async (transaction) => {
          await transaction.runStatement(INSERT, ['dropped'])
          // Keeps the transaction open while the calls below wait for their turn.
          await sleep(20)
          throw new Error('late')
        })
        const others = Promise.all([ids(named(name)), named(name).runStatement(INSERT, ['kept']), ids(database)])
        await fails(failing, /late/)
        // The first read comes after the rollback and finds nothing, the write gives undefined,
        // and the second read sees only the new row.
        equal(await others, [[], undefined, ['kept']])
      },
    ),

    'values come back as they went in': withNotes(async (database) => {
      // Texts that are easily spoiled: one with a NUL inside, one with a leading byte order mark,
      // digits that would lose their zeros as a number, and one of three million characters.
      const texts = ['', "it's; --", '汉字 🌧️', 'a\u0000b', '\uFEFFmarked', '007', 'x'.repeat(3_000_000)]
      const values = [...texts, 0, -1, 0.1, 2 ** 31, Number.MAX_SAFE_INTEGER, 1e300, null]
      for (const [id, value] of values.entries()) {
        // The `id` column turns the number into text. It has to be bound as an integer: a real 0
        // would become '0.0', and the query for '0' would find nothing.
        await database.runStatement('INSERT INTO notes VALUES (?, ?)', [id, value])
        equal(await database.getFirstRow('SELECT * FROM notes WHERE id = ?', [`${id}`]), { id: `${id}`, value })
      }
      // Above the safe integers, but a power of two, so a double holds it exactly.
      equal(await database.getFirstRow('SELECT 1 << 60 AS large'), { large: 2 ** 60 })
      equal(await database.getFirstRow("SELECT * FROM notes WHERE id = 'none'"), null)
    }),

    'statements stay right when there are many and when the table changes': withNotes(async (database) => {
      // With 200 different texts, a `StatementCache` of 64 has dropped the statement of 'a' by the
      // time 'b' needs it again.
      const statements = Array.from({ length: 200 }, (_, id) => ({ sql: `INSERT INTO notes (id) VALUES (${id})` }))
      await database.runBatch([insert('a'), ...statements, insert('b')])
      equal((await ids(database)).length, 202)
      equal(await database.getFirstRow('SELECT * FROM notes'), { id: 'a', value: null })
      await database.executeScript('ALTER TABLE notes ADD COLUMN added DEFAULT 1')
      // The same query as before must now show the new column, so nothing remembered from the old
      // table may be used.
      equal(await database.getFirstRow('SELECT * FROM notes'), { id: 'a', value: null, added: 1 })
    }),

    'closing waits for earlier calls and keeps the data; removing does not': withNotes(async (database, name) => {
      // The calls keep their order: the insert runs first, then the first close, and the second
      // finds nothing open.
      await Promise.all([database.runStatement(INSERT, ['a']), database.close(), database.close()])
      equal(await ids(database), ['a'])
      await connections.remove(name)
      // The call opens a new, empty file under the old name, so it is the table that is missing.
      await fails(ids(database), /no such table/)
    }),

    'twenty databases can be open at once': async () => {
      const names = Array.from({ length: 20 }, () => `${uniqueName()}.db`)
      // In the browser the last open finds 19 others and reserves at least 1 + 2 * 20 = 41 files,
      // more than the pool's first 32.
      await Promise.all(names.map((name) => named(name).executeScript(`CREATE TABLE t AS SELECT '${name}' AS name`)))
      for (const name of names) equal(await named(name).getAllRows('SELECT name FROM t'), [{ name }])
      for (const name of names) await connections.remove(name)
    },

    'a name is never a path': () => fails(named('../outside.db').executeScript('SELECT 1'), /Not a database name/),
  }
}
