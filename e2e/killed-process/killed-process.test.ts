/*
 * Runs the kill rounds against a real child process, whose first message is its ledger and whose
 * later ones are confirmed entries.
 */
import { fork } from 'node:child_process'
import { once } from 'node:events'
import { test } from 'vitest'
import { rounds } from '@/core/testing'
import { killRounds } from '../kill-rounds'

test('a killed process loses nothing that was confirmed', () =>
  killRounds('killed process', rounds(3, 200), async () => {
    const child = fork(new URL('writer.ts', import.meta.url), {
      execArgv: ['--import', './scripts/resolve-sources.mjs'],
    })
    // Listened for from the start, so `kill` cannot miss the close.
    const closed = once(child, 'close')
    const [ledger] = await once(child, 'message')
    return {
      ledger,
      write: async (first, confirm) => void child.on('message', confirm).send(first),
      async kill() {
        child.kill('SIGKILL')
        await closed
      },
    }
  }))
