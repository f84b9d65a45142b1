import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import type { NoteAccessAnswer } from '@fendles/core/wire/noteAccess'
import { noteTextExchangeRequestSchema } from '@fendles/core/wire/noteTextExchange'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { accessOf } from '../sharing/accessOf'
import { noteRights } from '../sharing/rights'
import { exchangeText } from './exchangeText'
import { withoutKnownChanges } from './withoutKnownChanges'

export function noteTextRoutes({ db, liveNotes }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.get(paths.note.access(':id'), (c) => {
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const account = c.get('userId')
    const rights = noteRights(db, account, noteId)
    const target = { kind: 'note', id: noteId } as const
    const answer: NoteAccessAnswer = rights
      ? { kind: 'ok', access: { noteId, ...accessOf(db, account, target, rights) } }
      : { kind: 'denied' }
    return c.json(answer)
  })

  routes.post(paths.note.text(':id'), async (c) => {
    const request = await readBody(c, noteTextExchangeRequestSchema, BODY_LIMITS.document)
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const writer = { userId: c.get('userId'), noteId }
    const sent = request.update ? await withoutKnownChanges(db, writer, request.update) : {}
    // The session may have ended while a long update was being read.
    c.get('checkSession')()
    if (sent === null) return c.json({ kind: 'needs_earlier_updates' })
    const answer = exchangeText(db, writer, { ...request, ...sent })
    liveNotes.notifyOthers(noteId, request.deviceId)
    return c.json(answer)
  })
  return routes
}
