/** Does the work once and gives the milliseconds of the part that counts. */
export type Workload = () => Promise<number>

/** Times alone say little about another machine; the ratio of two workloads in one run does. */
export interface Comparison {
  name: string
  measured: Workload
  against: Workload
  /** The ratio to stay below. */
  goal?: number
  runs?: number
}

/** The default export of a `*.bench.ts` file. It sets up before its comparisons, and clears up after them. */
export type Bench = () => AsyncIterable<Comparison>

export interface Result {
  name: string
  /** Medians, in milliseconds. */
  measured: number
  against: number
  ratio: number
  verdict: string
}

const DEFAULT_RUNS = 7
/** Below this, a ratio is mostly noise. */
const SHORTEST_JUDGED_MS = 20

function median(times: number[]): number {
  const sorted = times.toSorted((a, b) => a - b)
  const middle = (sorted.length - 1) / 2
  return ((sorted[Math.floor(middle)] ?? Number.NaN) + (sorted[Math.ceil(middle)] ?? Number.NaN)) / 2
}

function verdictOf(measured: number, against: number, goal: number | undefined): string {
  if (goal === undefined) return ''
  if (Math.max(measured, against) <= SHORTEST_JUDGED_MS) return `goal ${goal}: too quick to judge`
  return `goal ${goal}: ${measured / against < goal ? 'reached' : 'MISSED'}`
}

/** The two take turns, so that whatever else the machine does slows both. The first turn only warms up. */
export async function compare({ name, goal, runs = DEFAULT_RUNS, ...workloads }: Comparison): Promise<Result> {
  const turns: { measured: number; against: number }[] = []
  for (let turn = 0; turn <= runs; turn++) {
    turns.push({ measured: await workloads.measured(), against: await workloads.against() })
  }
  const measured = median(turns.slice(1).map((turn) => turn.measured))
  const against = median(turns.slice(1).map((turn) => turn.against))
  return { name, measured, against, ratio: measured / against, verdict: verdictOf(measured, against, goal) }
}

export function formatResult({ name, measured, against, ratio, verdict }: Result): string {
  const time = (milliseconds: number) => `${milliseconds.toFixed(1).padStart(8)} ms`
  return `  ${name.padEnd(58)}${time(measured)} /${time(against)} =${ratio.toFixed(2).padStart(7)}  ${verdict}`.trimEnd()
}
