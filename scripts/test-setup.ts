// Runs before each test file: it gets a data folder of its own and no way to the internet.
import { mkdtempSync, rmSync } from 'node:fs'
import { Socket } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'

const dataDirectory = mkdtempSync(join(tmpdir(), 'nimbrel-test-'))
process.env.NIMBREL_DATA_DIR = dataDirectory
afterAll(() => rmSync(dataDirectory, { recursive: true, force: true }))

const LOOPBACK = /^(localhost|127(\.\d+){3}|::1)$/

function hostOf(args: unknown[]): string {
  const [first, second] = args.flat()
  if (typeof second === 'string') return second
  return (first as { host?: string } | undefined)?.host ?? 'localhost'
}

Socket.prototype.connect = new Proxy(Socket.prototype.connect, {
  apply(connect, socket, args) {
    const host = hostOf(args)
    if (!LOOPBACK.test(host)) throw new Error(`Tests stay on this machine, but one tried to reach ${host}`)
    return Reflect.apply(connect, socket, args)
  },
})
