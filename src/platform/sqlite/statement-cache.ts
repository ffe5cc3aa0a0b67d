/**
 * Spares repeated writes the cost of preparing their SQL again.
 */
const CAPACITY = 64

/** Prepared statements by their text; the one prepared longest ago makes room. */
export class StatementCache<Statement> {
  #statements = new Map<string, Statement>()
  #prepare: (sql: string) => Statement
  #dispose: (statement: Statement) => void

  constructor(prepare: (sql: string) => Statement, dispose: (statement: Statement) => void = () => {}) {
    this.#prepare = prepare
    this.#dispose = dispose
  }

  get(sql: string): Statement {
    const known = this.#statements.get(sql)
    if (known) return known
    // A `Map` iterates in insertion order and a hit moves nothing, so the 65th text disposes the
    // first one prepared, however often it was used.
    for (const [oldSql, old] of this.#statements) {
      if (this.#statements.size < CAPACITY) break
      this.#statements.delete(oldSql)
      this.#dispose(old)
    }
    const statement = this.#prepare(sql)
    this.#statements.set(sql, statement)
    return statement
  }
}
