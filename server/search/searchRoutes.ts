import { isoNow } from '@fendles/core/dates/rowTime'
import {
  openHeldSourceRequestSchema,
  readHeldSourceRequestSchema,
} from '@fendles/core/wire/heldSources'
import { paths } from '@fendles/core/wire/paths'
import { searchByMeaningRequestSchema } from '@fendles/core/wire/search'
import { type Context, Hono } from 'hono'
import type { ServerContext } from '../context'
import { refreshNote } from '../notes/changeNoteText'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { openHeldSource, readHeldSource } from './heldSources'

export function searchRoutes({ db, files, meaning }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  function contextOf(c: Context<SignedInEnv>) {
    const rows = accountRows(db, c.get('userId'))
    const note = refreshNote(rows, c.req.param('id') ?? '', isoNow())
    return note?.deleted_at === null ? { rows, files, note } : null
  }

  routes.post(paths.search.byMeaning, async (c) => {
    const request = await readBody(c, searchByMeaningRequestSchema)
    return c.json(await meaning.search(c.get('userId'), request, c.req.raw.signal))
  })

  routes.post(paths.note.openHeldSource(':id'), async (c) => {
    const { sourceLocator } = await readBody(c, openHeldSourceRequestSchema)
    const context = contextOf(c)
    return c.json(context ? openHeldSource(context, sourceLocator) : { outcome: 'not_found' })
  })

  routes.post(paths.note.readHeldSource(':id'), async (c) => {
    const request = await readBody(c, readHeldSourceRequestSchema)
    const context = contextOf(c)
    if (!context) return c.json({ outcome: 'not_found' }, 404)
    const passage = readHeldSource(context, request)
    return passage ? c.json(passage) : c.json({ outcome: 'source_changed' }, 409)
  })
  return routes
}
