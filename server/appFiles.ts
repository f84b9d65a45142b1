import { existsSync, mkdirSync } from 'node:fs'
import { cp, glob, readFile, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { DAY_MS } from '@fendles/core/dates/zones'
import { serveStatic } from '@hono/node-server/serve-static'
import { type Context, Hono } from 'hono'
import { everyDay } from './jobs/everyDay'
import type { Settings } from './settings'

type Folders = Pick<Settings, 'appFolder' | 'dataFolder'>

/** How long pages of an earlier build can still load their files. */
const KEPT_MS = 30 * DAY_MS

/** These folders contain only files with a hash in their name. */
const HASHED_FOLDERS = ['_expo', 'assets']

const keptFolder = (dataFolder: string) => join(dataFolder, 'app-files')

/** Serves the app for browsers. Must come last, because every address without a file opens the app. */
export function appFiles({ appFolder, dataFolder }: Folders): Hono {
  const routes = new Hono()
  if (!existsSync(appFolder)) return routes
  const kept = keptFolder(dataFolder)
  mkdirSync(kept, { recursive: true })
  const options = { precompressed: true, onFound: setCacheControl }
  routes.get('*', serveStatic({ root: appFolder, ...options }))
  // A missing file must be an error, not the app's page. Browsers then offer to reload the page.
  for (const folder of HASHED_FOLDERS) {
    routes.get(`/${folder}/*`, serveStatic({ root: kept, ...options }), (c) => c.notFound())
  }
  routes.get('*', serveStatic({ path: join(appFolder, 'index.html'), ...options }))
  return routes
}

/** Lets browsers keep files for good if their names contain a hash. Everything else is downloaded each time. */
function setCacheControl(_path: string, c: Context): void {
  const isHashed = /^\/(_expo|assets|@powersync\/assets)\//.test(c.req.path)
  c.header('cache-control', isHashed ? 'public, max-age=31536000, immutable' : 'no-cache')
}

/**
 * Copies the files that open pages may load later, so that they are still there after an update. Copying them every day
 * marks them as part of the current build.
 */
export function startKeepingAppFiles({ appFolder, dataFolder }: Folders) {
  return everyDay(async () => {
    if (!existsSync(appFolder)) return
    const kept = keptFolder(dataFolder)
    const page = await readFile(join(appFolder, 'index.html'), 'utf8')
    for await (const file of glob(`{${HASHED_FOLDERS.join()}}/**/*.*`, { cwd: appFolder })) {
      // An open page has already loaded the files that it names, which are by far the largest.
      const isLoaded = page.includes(file.replace(/\.gz$/, ''))
      if (!isLoaded) await cp(join(appFolder, file), join(kept, file))
    }
    for await (const file of glob('**/*.*', { cwd: kept })) {
      const { mtimeMs } = await stat(join(kept, file))
      if (mtimeMs < Date.now() - KEPT_MS) await rm(join(kept, file))
    }
  })
}
