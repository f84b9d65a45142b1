import { Hono } from 'hono'
import { stream } from 'hono/streaming'
import { z } from 'zod'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { syncStream } from './syncStream'

const TOKEN_LIFE_SECONDS = 3600

const streamRequest = z.object({
  buckets: z.array(z.object({ name: z.string(), after: z.string() })).default([]),
  client_id: z.string().default(''),
})

/** Hands a signed-in device the token and the address for the sync engine. */
export function syncTokenRoute({ tokens }: ServerContext) {
  return new Hono<SignedInEnv>().post('/', async (c) => {
    const userId = c.get('userId')
    // The app holds a build back unless the token says, with these very numbers, that it may share.
    const claims = { sub: userId, sharing_build_ok: 1, fendles_build_ok: 1 }
    const token = await tokens.sign('sync', claims, TOKEN_LIFE_SECONDS)
    const expiresAt = new Date(Date.now() + TOKEN_LIFE_SECONDS * 1000).toISOString()
    return c.json({
      token,
      endpoint: `${new URL(c.req.url).origin}/sync-engine`,
      userId,
      expiresAt,
    })
  })
}

/** The two doors that the sync engine's own client library knocks at. */
export function syncEngineRoutes(context: ServerContext) {
  const { log, tokens, wakeUps } = context
  const routes = new Hono<{ Variables: { userId: string; expiresAt: number } }>()

  routes.use(async (c, next) => {
    const [, token = ''] = /^(?:Token|Bearer) (.+)$/.exec(c.req.header('authorization') ?? '') ?? []
    const claims = await tokens.read('sync', token)
    if (typeof claims?.sub !== 'string') return c.json({ error: 'signed_out' }, 401)
    c.set('userId', claims.sub)
    c.set('expiresAt', Number(claims.exp) * 1000)
    return next()
  })

  routes.post('/sync/stream', async (c) => {
    const request = streamRequest.safeParse(await c.req.json().catch(() => null))
    if (!request.success) return c.json({ error: 'not_understood' }, 400)
    const gone = new AbortController()
    c.header('content-type', 'application/x-ndjson')
    return stream(c, async (out) => {
      out.onAbort(() => gone.abort())
      const lines = syncStream(context, {
        userId: c.get('userId'),
        clientId: request.data.client_id,
        position: new Map(request.data.buckets.map(({ name, after }) => [name, Number(after)])),
        tokenExpiresAt: c.get('expiresAt'),
        gone: gone.signal,
      })
      for await (const line of lines) await out.write(`${JSON.stringify(line)}\n`)
    })
  })

  routes.get('/write-checkpoint2.json', (c) => {
    const userId = c.get('userId')
    const number = log.takeWriteCheckpoint(userId, c.req.query('client_id') ?? '')
    wakeUps.wake(userId)
    return c.json({ data: { write_checkpoint: String(number) } })
  })
  return routes
}
