import { type Pages, startHost } from '../host/server'
import { TaskError } from './run'

/** A browser keeps data by address, so a taken port is an error: on another one, all conversations would seem gone. */
export async function serve(pages: Pages, defaultPort: number): Promise<void> {
  const port = Number(process.env.NIMBREL_PORT || defaultPort)
  const host = await startHost(pages, port).catch((error: NodeJS.ErrnoException) => {
    if (error.code !== 'EADDRINUSE') throw error
    throw new TaskError(
      `Port ${port} is taken; Nimbrel may be running already. NIMBREL_PORT sets another, but each port has its own data.`,
    )
  })
  console.log(`Nimbrel is at ${host.origin}`)
}
