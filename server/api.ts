import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import type { Settings } from './settings'

export function createApi({ appFolder }: Pick<Settings, 'appFolder'>): Hono {
  const api = new Hono()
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
