import type { SQLiteConnection, SQLiteRow, SQLiteValue } from './types'

/** For bindings that pass every number on as a real, which would turn 1 into the text "1.0". */
export function withIntegers(params: readonly SQLiteValue[]): (SQLiteValue | bigint)[] {
  return params.map((value) => (Number.isSafeInteger(value) ? BigInt(value as number) : value))
}

/** A noncharacter, so that hardly any text is stored otherwise than it is. */
const ESCAPE = '\uFDD0'

function escaped(value: SQLiteValue): SQLiteValue {
  return typeof value === 'string' ? value.replaceAll(ESCAPE, `${ESCAPE}1`).replaceAll('\0', `${ESCAPE}0`) : value
}

function unescaped(row: SQLiteRow): SQLiteRow {
  for (const [column, value] of Object.entries(row)) {
    if (typeof value === 'string') row[column] = value.replaceAll(`${ESCAPE}0`, '\0').replaceAll(`${ESCAPE}1`, ESCAPE)
  }
  return row
}

/** For bindings that end a text at its first NUL. */
export function keepingNul(connection: SQLiteConnection): SQLiteConnection {
  return {
    ...connection,
    runStatement: (sql, params) => connection.runStatement(sql, params.map(escaped)),
    async getFirstRow(sql, params) {
      const row = await connection.getFirstRow(sql, params.map(escaped))
      return row && unescaped(row)
    },
    getAllRows: async (sql, params) => (await connection.getAllRows(sql, params.map(escaped))).map(unescaped),
  }
}
