import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { Context } from 'hono'

/** The response for something that isn't in the person's library, or no longer. */
export function notFound(c: Context, message: string) {
  return c.json({ error: NOT_FOUND_CODE, message }, 404)
}
