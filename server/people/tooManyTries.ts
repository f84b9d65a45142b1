/*
 * Answers with status 429 and gives the wait in seconds twice: as a header for programs and in a
 * sentence for people.
 */
import { count } from '@fendles/core/wording/count'
import type { Context } from 'hono'

export function tooManyTries(c: Context, seconds: number) {
  c.header('retry-after', String(seconds))
  const message = `Too many tries. Wait ${count(seconds, 'second')}.`
  return c.json({ error: 'too_many_tries', message }, 429)
}
