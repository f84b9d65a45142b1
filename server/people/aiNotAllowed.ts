import { AI_CONSENT_REQUIRED_ERROR } from '@fendles/core/wire/aiConsent'
import type { Context } from 'hono'

export function aiNotAllowed(c: Context) {
  const message = 'Allow AI in the settings first.'
  return c.json({ error: AI_CONSENT_REQUIRED_ERROR, message }, 403)
}
