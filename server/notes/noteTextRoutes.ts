import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { NoteAccessAnswer } from '@fendles/core/wire/noteAccess'
import { noteTextExchangeRequestSchema } from '@fendles/core/wire/noteTextExchange'
import { paths } from '@fendles/core/wire/paths'
import { Hono } from 'hono'
import type { ServerContext } from '../context'
import type { SignedInEnv } from '../people/signedIn'
import { BODY_LIMITS, readBody } from '../readBody'
import { accountRows } from '../storage/accountRows'
import { exchangeText } from './exchangeText'

/** What a person may do with a note, and the exchange of its words. */
export function noteTextRoutes({ db, liveNotes }: ServerContext) {
  const routes = new Hono<SignedInEnv>()

  routes.get(paths.note.access(':id'), (c) => {
    const ownerId = c.get('userId')
    const noteId = idFrom<NoteId>(c.req.param('id') ?? '')
    const isThere = accountRows(db, ownerId).find(notes, noteId) !== undefined
    return c.json(isThere ? ownerAccess(noteId, ownerId) : { kind: 'denied' })
  })

  routes.post(paths.note.text(':id'), async (c) => {
    const request = await readBody(c, noteTextExchangeRequestSchema, BODY_LIMITS.note)
    const note = { account: c.get('userId'), noteId: idFrom<NoteId>(c.req.param('id') ?? '') }
    const answer = exchangeText(db, note, request)
    liveNotes.tell(note, request.deviceId)
    return c.json(answer)
  })
  return routes
}

function ownerAccess(noteId: NoteId, ownerId: AccountId): NoteAccessAnswer {
  const capabilities = {
    editText: true,
    manageMembers: true,
    invite: true,
    leave: false,
    readSource: true,
  }
  return { kind: 'ok', access: { noteId, ownerId, role: 'owner', accessRevision: 1, capabilities } }
}
