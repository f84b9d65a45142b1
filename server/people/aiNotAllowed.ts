import { AI_CONSENT_REQUIRED_ERROR } from '@fendles/core/wire/aiConsent'
import type { Context } from 'hono'

/** The answer to people who ask for what needs AI, and haven't allowed it. */
export function aiNotAllowed(c: Context) {
  const message = 'Allow AI in the settings first.'
  return c.json({ error: AI_CONSENT_REQUIRED_ERROR, message }, 403)
}
