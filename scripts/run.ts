import { spawn } from 'node:child_process'
import { once } from 'node:events'

/** A failure whose message says all: it is printed without a stack. */
export class TaskError extends Error {
  override name = 'TaskError'
}

/** Runs a command line and gives what it printed. Steps run side by side, so they don't print by themselves. */
export async function run(command: string, env: NodeJS.ProcessEnv = {}): Promise<string> {
  const child = spawn(command, { shell: true, stdio: ['ignore', 'pipe', 'pipe'], env: { ...process.env, ...env } })
  let output = ''
  for (const stream of [child.stdout, child.stderr]) {
    stream.setEncoding('utf8').on('data', (text: string) => {
      output += text
    })
  }
  const [code] = await once(child, 'close')
  if (code !== 0) throw new TaskError(`${command}\n${output.trim()}`)
  return output
}

export function describeFailure(error: unknown): unknown {
  return error instanceof TaskError ? error.message : error
}

export async function runTask(task: () => Promise<unknown>): Promise<void> {
  await task().catch((error: unknown) => {
    console.error(describeFailure(error))
    process.exit(1)
  })
}

/** An argument from the command line, made fit to stand in another. */
export function quoted(argument: string): string {
  return process.platform === 'win32' ? `"${argument}"` : `'${argument.replaceAll("'", "'\\''")}'`
}
