import { pushRequestSchema } from '@fendles/core/wire/push'
import { unknownFields } from '@fendles/core/wire/unknownFields'
import { Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, parseOrRefuse, readJson } from '../readBody'
import type { Settings } from '../settings'
import type { Pushes } from './pushes'

/** Receives the changes made on a phone, in order. */
export function pushRoute(pushes: Pushes, settings: Settings) {
  return new Hono<SignedInEnv>().post('/', async (c) => {
    const json = await readJson(c, BODY_LIMITS.note)
    const { ops } = parseOrRefuse(pushRequestSchema, json)
    if (settings.refuseUnknownFields) refuseUnknownFields(json, { ops })
    const results = await pushes({
      account: c.get('userId'),
      ops,
      checkSender: c.get('checkSession'),
      gone: c.req.raw.signal,
    })
    return c.json({ results })
  })
}

function refuseUnknownFields(body: unknown, read: object): void {
  const [field] = unknownFields(body, read)
  if (field === undefined) return
  throw new HTTPException(400, { message: `${field}: The server doesn't know this field.` })
}
