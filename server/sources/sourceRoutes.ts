import { isoNow } from '@fendles/core/dates/rowTime'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { named_things } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { askKeepOfferRequestSchema } from '@fendles/core/wire/keepOffers'
import type { NoteOpenedAnswer } from '@fendles/core/wire/noteOpened'
import type { sourceTextSchema } from '@fendles/core/wire/noteSource'
import { paths } from '@fendles/core/wire/paths'
import { type Context, Hono } from 'hono'
import type { z } from 'zod'
import type { ServerContext } from '../context'
import { refreshNote } from '../notes/changeNoteText'
import { notFound } from '../notFound'
import { aiNotAllowed } from '../people/aiNotAllowed'
import { isAiAllowed } from '../people/personSettings'
import type { SignedInEnv } from '../people/signedIn'
import { readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { askForText } from './askForText'
import { articleText, sourceOf } from './sourceRows'
import { textsToKeep } from './textsToKeep'

export function sourceRoutes({ db, ai, files, jobs, sources, wakeUps }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  function contextOf(c: Context<SignedInEnv>) {
    const rows = accountRows(db, c.get('userId'))
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const note = refreshNote(rows, noteId, isoNow())
    const isImported = note?.source === 'import'
    return { rows, noteId, isThere: note?.deleted_at === null, isImported }
  }
  const gone = (c: Context) => notFound(c, 'This note is no longer there.')

  routes.post(paths.note.opened(':id'), (c) => {
    const { rows, noteId, isThere, isImported } = contextOf(c)
    const answer = (status: NoteOpenedAnswer['status']) => c.json({ status })
    if (!isThere) return gone(c)
    if (!isAiAllowed(db, rows.account)) return answer('ai_off')
    const status = sourceOf(rows, noteId)?.read_status
    if (status && status !== 'reading') {
      sources.lookAgainIfDue(rows.account, noteId)
      // The page was read before the person opened the note, so its links aren't listed yet.
      const isListed = rows.where(named_things, Sql`"item_id" = ?`, noteId).length > 0
      if (isImported && !isListed)
        jobs.add({ kind: 'read_note', account: rows.account, subject: noteId })
      return answer('already_read')
    }
    return answer(sources.readAgain(rows.account, noteId) ? 'reading' : 'not_needed')
  })

  // Available without AI too, because the stored text belongs to the person.
  routes.get(paths.note.sourceWords(':id'), (c) => {
    const { rows, noteId, isThere } = contextOf(c)
    if (!isThere) return gone(c)
    return c.json({ text: articleText(rows, noteId) } satisfies z.infer<typeof sourceTextSchema>)
  })

  routes.post(paths.note.retrySource(':id'), (c) => {
    const { rows, noteId, isThere } = contextOf(c)
    if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
    if (!isThere) return gone(c)
    const hasLink = sources.readAgain(rows.account, noteId)
    return hasLink ? c.json({}) : notFound(c, 'This note has no link.')
  })

  routes.post(paths.note.askKeepOffer(':id'), async (c) => {
    const { rows, noteId, isThere } = contextOf(c)
    const { description } = await readBody(c, askKeepOfferRequestSchema)
    if (!isAiAllowed(db, rows.account)) return aiNotAllowed(c)
    if (!isThere) return gone(c)
    const texts = textsToKeep(rows, files, noteId)
    const request = { noteId, description, texts }
    const answer = await askForText(
      { rows, ai: ai?.(rows.account) ?? null },
      request,
      c.req.raw.signal,
    )
    wakeUps.wake(rows.account)
    return c.json(answer)
  })
  return routes
}
