import type { Context } from 'hono'

export function aiNotConfigured(c: Context, status: 501 | 503) {
  const message = 'This needs an AI provider, which this server doesn’t have.'
  return c.json({ error: 'not_configured', message }, status)
}
