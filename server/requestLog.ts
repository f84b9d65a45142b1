import type { MiddlewareHandler } from 'hono'

/** One line a request. Without the query, which can hold permissions and people's words. */
export const requestLog: MiddlewareHandler = async (c, next) => {
  const started = performance.now()
  await next()
  const milliseconds = Math.round(performance.now() - started)
  // As it was sent: decoded, an address could hold line breaks and pass for lines of our own.
  const { pathname } = new URL(c.req.url)
  console.log(`${c.req.method} ${pathname} ${c.res.status} ${milliseconds} ms`)
}
