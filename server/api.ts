import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { ServerContext } from './context'
import { signedIn } from './people/signedIn'
import { syncEngineRoutes, syncTokenRoute } from './sync/syncRoutes'

export function createApi(context: ServerContext): Hono {
  const { appFolder } = context.settings
  const api = new Hono()
  api.use('/v1/*', signedIn(context.tokens))
  api.route('/v1/sync/token', syncTokenRoute(context))
  api.route('/sync-engine', syncEngineRoutes(context))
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
