import type { MiddlewareHandler } from 'hono'

/** Leaves out the URL's query, which can contain people's texts or access tokens. */
export const requestLog: MiddlewareHandler = async (c, next) => {
  const started = performance.now()
  await next()
  const milliseconds = Math.round(performance.now() - started)
  // Not decoded, so that a line break in the address can't fake an entry of this log.
  const { pathname } = new URL(c.req.url)
  console.log(`${c.req.method} ${pathname} ${c.res.status} ${milliseconds} ms`)
}
