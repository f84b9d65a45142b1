import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'
import type { MiddlewareHandler } from 'hono'
import { samplePage } from './samplePage'

/** The default film catalogue of a server that runs with the sample library. */
export const SAMPLE_FILMS = join(import.meta.dirname, 'films.json')

/** "/books/1" and all other addresses below "/books" show the page `books.html`. */
const ONE_OF_MANY = /^\/(books|bookshop|movie|tv)(?:\/.*)?$/

const writtenPages = serveStatic({
  root: import.meta.dirname,
  rewriteRequestPath: (path) => {
    const file = path.replace('/sample-site', '').replace(ONE_OF_MANY, '/$1.html')
    return file.startsWith('/pictures/') ? file : join('/site', file)
  },
})

/** Serves the pages that the sample library links to, so that they can be read without the internet. */
export const sampleSite: MiddlewareHandler = async (c, next) => {
  const page = samplePage(c.req.path.replace('/sample-site', ''))
  return page ? c.html(page) : writtenPages(c, next)
}
