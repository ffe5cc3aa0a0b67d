/*
 * Starts the Expo bundler as a child process, waits until it answers, then serves the live app,
 * which is given the bundler's address. When either process exits, it takes the other along.
 */
import { spawn } from 'node:child_process'
import { sleep } from '@/core/async'
import { liveApp } from '../../host/live-app'
import { runTask } from '../run'
import { serve } from '../serve'

const bundler = { host: 'localhost', port: 4749 }

const expo = spawn(
  process.execPath,
  ['node_modules/expo/bin/cli', 'start', '--localhost', '--port', `${bundler.port}`],
  {
    stdio: ['ignore', 'inherit', 'inherit'],
  },
)
expo.on('exit', (code) => process.exit(code ?? 1))
process.on('exit', () => expo.kill())
// Without a handler, a signal would end this process with no `exit` event, and the bundler would
// not be killed.
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => process.exit())

await runTask(async () => {
  while (!(await fetch(`http://${bundler.host}:${bundler.port}/status`).catch(() => undefined))) await sleep(200)
  // Not the port of `npm start`: unfinished code stays away from real conversations.
  await serve(liveApp(bundler), 4748)
})
