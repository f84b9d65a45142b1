import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { paths } from '@fendles/core/wire/paths'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { cors } from 'hono/cors'
import { HTTPException } from 'hono/http-exception'
import { ZodError } from 'zod'
import type { ServerContext } from './context'
import { fileRoutes } from './files/fileRoutes'
import { storageRoutes } from './files/storageRoutes'
import { pushRoute } from './operations/pushRoute'
import { authRoutes } from './people/authRoutes'
import { deviceTokenRoutes } from './people/deviceTokenRoutes'
import { personRoutes } from './people/personRoutes'
import { signedIn } from './people/signedIn'
import { requestLog } from './requestLog'
import { syncEngineRoutes, syncTokenRoute } from './sync/syncRoutes'

export function createApi(context: ServerContext): Hono {
  const { appFolder, log } = context.settings
  const api = new Hono()
  api.onError((error, c) => {
    if (error instanceof HTTPException) {
      return c.json({ error: 'not_understood', message: error.message }, error.status)
    }
    if (error instanceof ZodError) {
      return c.json({ error: 'not_understood', message: 'The request has the wrong shape.' }, 400)
    }
    console.error(error)
    return c.json({ error: 'server_error', message: 'Something went wrong on the server.' }, 500)
  })

  if (log) api.use(requestLog)
  // Permission is in the token, never in a cookie, so any page may ask: the app under development
  // is served from another port.
  api.use(cors({ origin: '*' }))
  api.route('/auth', authRoutes(context))
  api.route('/sync-engine', syncEngineRoutes(context))
  api.route('/files', storageRoutes(context))
  api.use('/v1/*', signedIn(context.sessions))
  api.route(paths.sync.token, syncTokenRoute(context))
  api.route(paths.sync.push, pushRoute(context))
  api.route('/', personRoutes(context))
  api.route('/', deviceTokenRoutes(context))
  api.route('/', fileRoutes(context))
  api.all('/v1/*', (c) =>
    c.json({ error: 'not_built', message: 'This server can’t do that yet.' }, 501),
  )

  api.get('*', serveStatic({ root: appFolder, onFound: keepBundles }))
  // An address without a file is a page of the app, which finds it itself.
  api.get('*', async (c) => c.html(await readFile(join(appFolder, 'index.html'), 'utf8')))
  return api
}

/** Bundles carry their hash in the name, so only those may be kept for good. */
function keepBundles(path: string, c: { header(name: string, value: string): void }): void {
  const kept = path.includes('/_expo/static/')
  c.header('cache-control', kept ? 'public, max-age=31536000, immutable' : 'no-cache')
}
