import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import type { MiddlewareHandler } from 'hono'
import { samplePage } from './samplePage'

/** Films that the sample's people have heard of. */
export const SAMPLE_FILMS = join(import.meta.dirname, 'films.json')

/** All books share one page, and so do all films. */
const ONE_OF_MANY = /^\/(books|bookshop|movie|tv)(?:\/.*)?$/

const writtenPages = serveStatic({
  root: import.meta.dirname,
  rewriteRequestPath: (path) => {
    const file = path.replace('/sample-site', '').replace(ONE_OF_MANY, '/$1.html')
    return file.startsWith('/pictures/') ? file : join('/site', file)
  },
})

/** Serves a magazine and some shops, so that the sample library's links can be read without the internet. */
export const sampleSite: MiddlewareHandler = async (c, next) => {
  const page = samplePage(c.req.path.replace('/sample-site', ''))
  return page ? c.html(page) : writtenPages(c, next)
}
