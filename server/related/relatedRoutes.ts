import { notes } from '@fendles/core/schema/notes'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import { notFound } from '../notFound'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { accountRows } from '../storage/accountRows'

export function relatedRoutes({ db, related }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.post(paths.note.refreshRelated(':id'), async (c) => {
    const account = c.get('userId')
    const note = accountRows(db, account).find(notes, c.req.param('id') ?? '')
    if (!note) return notFound(c, 'This note is not in your library.')
    if (!isAiAllowed(db, account)) return aiNotAllowed(c)
    const isDone = await related.refreshNow(account, note.id)
    return c.json({ status: isDone ? 'done' : 'queued' })
  })
  return routes
}
