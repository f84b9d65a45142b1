import { type AccountId, newId, noteIdSchema } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import { saveShareCaptureRequestSchema } from '@fendles/core/wire/shareCapture'
import { Hono } from 'hono'
import { HTTPException } from 'hono/http-exception'
import type { ServerContext } from '../context'
import { bearerToken } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import type { Pushes } from './pushes'

/**
 * Saves what somebody shares to Fendles from another app, without opening Fendles. Uses a device
 * token that can't do anything else, because it is stored outside the app.
 */
export function shareCaptureRoute({ deviceTokens }: ServerContext, pushes: Pushes) {
  return new Hono().put(paths.note.shareCapture(':id'), async (c) => {
    function owner(): AccountId {
      const userId = deviceTokens.ownerOf(bearerToken(c))
      if (userId) return userId
      const refusal = { error: 'signed_out', message: 'Open Fendles and sign in again.' }
      throw new HTTPException(401, { res: c.json(refusal, 401) })
    }
    const account = owner()
    const payload = await readBody(c, saveShareCaptureRequestSchema, BODY_LIMITS.text)
    const entityId = noteIdSchema.parse(c.req.param('id'))
    const clientUpdatedAt = new Date().toISOString()
    const [result] = await pushes({
      account,
      ops: [
        {
          opId: newId(),
          entity: 'share_capture',
          entityId,
          op: 'upsert',
          payload,
          clientUpdatedAt,
        },
      ],
      checkSender: owner,
      gone: c.req.raw.signal,
    })
    if (result?.result === 'applied') return c.json({})
    return c.json({ error: result?.code ?? 'not_saved', message: result?.message }, 409)
  })
}
