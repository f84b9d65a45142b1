import { join } from 'node:path'
import { serveStatic } from '@hono/node-server/serve-static'

/** A small magazine, so that the links of the sample library can be read without the internet. */
export const sampleSite = serveStatic({
  root: import.meta.dirname,
  rewriteRequestPath: (path) => {
    const file = path.replace('/sample-site', '')
    return file.startsWith('/pictures/') ? file : join('/site', file)
  },
})
