import { createServer } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { createApi } from './api'
import { openContext, type ServerContext } from './context'
import type { Settings } from './settings'

// As long as phones take for a large video on a slow line.
const LONGEST_REQUEST_MS = 30 * 60_000

export class CannotListenError extends Error {
  override name = 'CannotListenError'
  constructor({ host, port }: Settings, cause: NodeJS.ErrnoException) {
    const isBusy = cause.code === 'EADDRINUSE'
    const message = isBusy
      ? `Port ${port} is in use. Set FENDLES_PORT to another one.`
      : `The server can’t listen at ${host}, port ${port}. Check FENDLES_HOST and FENDLES_PORT.`
    super(message, { cause })
  }
}

export type RunningServer = { url: string; context: ServerContext; stop(): Promise<void> }

/** Port 0 takes any free one. */
export async function startServer(settings: Settings): Promise<RunningServer> {
  const server = createServer({ requestTimeout: LONGEST_REQUEST_MS })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(settings.port, settings.host, resolve)
  }).catch((error) => {
    throw new CannotListenError(settings, error)
  })
  // Only now: a second server must not touch the data of the one that has the port.
  const context = openContext(settings)
  server.on('request', getRequestListener(createApi(context).fetch))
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
