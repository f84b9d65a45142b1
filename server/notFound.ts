import { NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import type { Context } from 'hono'

export function notFound(c: Context, message: string) {
  return c.json({ error: NOT_FOUND_CODE, message }, 404)
}
