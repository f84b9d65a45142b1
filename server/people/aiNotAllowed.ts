import { AI_CONSENT_REQUIRED_ERROR } from '@fendles/core/wire/aiConsent'
import type { Context } from 'hono'

/** The response to a request that needs AI if the person hasn't allowed it. */
export function aiNotAllowed(c: Context) {
  const message = 'Allow AI in the settings first.'
  return c.json({ error: AI_CONSENT_REQUIRED_ERROR, message }, 403)
}
