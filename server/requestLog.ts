import type { MiddlewareHandler } from 'hono'

/** One line a request. Without the query, which can hold permissions and people's words. */
export const requestLog: MiddlewareHandler = async (c, next) => {
  const started = performance.now()
  await next()
  const milliseconds = Math.round(performance.now() - started)
  console.log(`${c.req.method} ${c.req.path} ${c.res.status} ${milliseconds} ms`)
}
