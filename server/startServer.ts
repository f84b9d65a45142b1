import { createServer } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { createApi } from './api'
import { openContext, type ServerContext } from './context'
import { followDocuments } from './notes/documentFollowers'
import type { Settings } from './settings'
import { isStorageTrouble } from './storage/isStorageTrouble'

// As long as phones take for a large video on a slow line.
const LONGEST_REQUEST_MS = 30 * 60_000

/** Its message tells the person who starts the server what to do. */
export class CannotStartError extends Error {
  override name = 'CannotStartError'
}

export type RunningServer = { url: string; context: ServerContext; stop(): Promise<void> }

/** Port 0 takes any free one. */
export async function startServer(settings: Settings): Promise<RunningServer> {
  const server = createServer({ requestTimeout: LONGEST_REQUEST_MS })
  await new Promise<void>((resolve, reject) => {
    server.once('error', reject)
    server.listen(settings.port, settings.host, resolve)
  }).catch((error) => {
    throw new CannotStartError(listenProblem(settings, error), { cause: error })
  })
  // Only now: a second server must not touch the data of the one that has the port.
  const context = openData(settings)
  server.on('request', getRequestListener(createApi(context).fetch))
  context.liveNotes.listen(server)
  const following = followDocuments(context.db, context.wakeUps)
  const { jobs, filing } = context
  const working = jobs.start({ file_notes: filing.fileWaiting })
  const address = server.address()
  const port = typeof address === 'object' && address ? address.port : settings.port
  return {
    url: `http://localhost:${port}`,
    context,
    stop: async () => {
      following.stop()
      await working.stop()
      context.liveNotes.stop()
      await new Promise((resolve) => {
        server.close(resolve)
        server.closeAllConnections()
      })
      context.db.close()
    },
  }
}

function listenProblem({ host, port }: Settings, { code }: NodeJS.ErrnoException): string {
  return code === 'EADDRINUSE'
    ? `Port ${port} is in use. Set FENDLES_PORT to another one.`
    : `The server can’t listen at ${host}, port ${port}. Check FENDLES_HOST and FENDLES_PORT.`
}

function openData(settings: Settings): ServerContext {
  try {
    return openContext(settings)
  } catch (error) {
    if (!isStorageTrouble(error)) throw error
    const message = `The server can’t use its data in ${settings.dataFolder}: ${error.message}. Is there room on the disk?`
    throw new CannotStartError(message, { cause: error })
  }
}
