import { createServer } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { createApi } from './api'
import { openContext, type ServerContext } from './context'
import type { Settings } from './settings'

export class PortBusyError extends Error {
  override name = 'PortBusyError'
  constructor(port: number) {
    super(`Port ${port} is in use. Set FENDLES_PORT to another one.`)
  }
}

export type RunningServer = { url: string; context: ServerContext; stop(): Promise<void> }

/** Listens on this machine only; port 0 takes any free one. */
export async function startServer(settings: Settings): Promise<RunningServer> {
  const context = openContext(settings)
  const server = createServer(getRequestListener(createApi(context).fetch))
  await new Promise<void>((resolve, reject) => {
    server.once('error', (error: NodeJS.ErrnoException) =>
      reject(error.code === 'EADDRINUSE' ? new PortBusyError(settings.port) : error),
    )
    server.listen(settings.port, '127.0.0.1', resolve)
  })
  const address = server.address()
  const port = typeof address === 'object' && address ? address.port : settings.port
  return {
    url: `http://localhost:${port}`,
    context,
    stop: async () => {
      await new Promise((resolve) => {
        server.close(resolve)
        server.closeAllConnections()
      })
      context.db.close()
    },
  }
}
