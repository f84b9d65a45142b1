import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { Context } from 'hono'

/** The answer about what the asker's library doesn't have, or has no more. */
export function notFound(c: Context, message: string) {
  return c.json({ error: NOT_FOUND_CODE, message }, 404)
}
