import { idFrom } from '@fendles/core/ids/recordId'
import { deriveStoredTitle } from '@fendles/core/note-titles/clipTitle'
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { FendleInvitation, NoteInvitation } from '@fendles/core/wire/sharing'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { type StoredShare, sharesWhere } from './shares'
import { shownPeople } from './shownPeople'

type Waiting = { notes: NoteInvitation[]; fendles: FendleInvitation[] }

/** The most invitations shown from one sender. Otherwise a stranger could flood the list with thousands. */
const MAX_PER_SENDER = 100

const WAITING_SQL = Sql`id IN (SELECT id FROM (
    SELECT id, row_number() OVER (PARTITION BY account ORDER BY created_at DESC, id DESC) AS place
    FROM shares WHERE invited_email = ? AND state = 'invited')
  WHERE place <= ${MAX_PER_SENDER})`

/** Newest first. */
export function waitingInvitations(
  db: Database,
  email: string,
  { withFendles }: { withFendles: boolean },
): Waiting {
  const waiting = sharesWhere(db, WAITING_SQL, email).reverse()
  const of = (kind: StoredShare['kind']) => waiting.filter((share) => share.kind === kind)
  return {
    notes: of('note').flatMap((share) => {
      const note = accountRows(db, share.account).find(notes, share.target)
      const invitation = invitationOf(db, share)
      if (!note || !invitation) return []
      const title = note.title || deriveStoredTitle(note.content)
      return { ...invitation, note: { id: note.id, title } }
    }),
    fendles: (withFendles ? of('fendle') : []).flatMap((share) => {
      const fendle = accountRows(db, share.account).find(fendles, share.target)
      const invitation = invitationOf(db, share)
      if (!fendle || !invitation) return []
      return { ...invitation, fendle: { id: fendle.id, name: fendle.name } }
    }),
  }
}

function invitationOf(db: Database, { id, revision, role, created_at, account }: StoredShare) {
  const [owner] = shownPeople(db, [account])
  if (!owner) return null
  return {
    share: { id, revision, role, createdAt: created_at },
    owner: {
      id: idFrom(account),
      email: owner.email,
      person: { name: owner.givenName, pictureUrl: null },
    },
  }
}
