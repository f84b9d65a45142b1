import { isoNow } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { note_looks } from '@fendles/core/schema/noteTables'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import type { MemberRole, ShareTarget } from '@fendles/core/wire/sharing'
import * as Y from 'yjs'
import { exchangeText } from '../notes/exchangeText'
import { fileNote } from '../operations/noteFilings'
import type { Person } from '../people/people'
import { expectInView } from '../sharing/inView'
import { answerInvitation, invite, removeMember, sharesOf } from '../sharing/shareChanges'
import { accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { sampleFendleId, sampleNoteId } from './sampleOperations'

type Sharers = Record<'nora' | 'elias' | 'samira', Person>

export function shareLibraries(db: Database, { nora, elias, samira }: Sharers): void {
  const share = (owner: Person, target: ShareTarget) => openShares(db, owner, target)

  const lisbon = share(nora, fendle('/Travel/Lisbon'))
  lisbon.invite(elias, 'editor').answer({ isAccepted: true })
  lisbon.invite(samira, 'reader').answer({ isAccepted: false })
  const cards = share(nora, fendle('/Kitchen/Mormor’s cards'))
  for (const reader of [elias, samira]) {
    cards.invite(reader, 'reader').answer({ isAccepted: true })
  }
  share(nora, note('encore')).invite(elias, 'reader').answer({ isAccepted: true })
  // Samira hasn't answered the invitation.
  share(nora, note('muhammara')).invite(samira, 'editor')

  writeUnseen(db, { noteId: sampleNoteId('vocabulary'), reader: nora, writer: elias })

  // Nora's speech stays on this fendle, but she may no longer see the fendle, because it contains the plans for her
  // own birthday.
  const birthdays = fendle('/Birthdays')
  const invitation = share(elias, birthdays).invite(nora, 'editor')
  invitation.answer({ isAccepted: true })
  const now = isoNow()
  const ofNora = { rows: accountRows(db, nora.userId), now, madeAt: now }
  const speech = { noteId: sampleNoteId('seventy speech'), fendleId: birthdays.id }
  transaction(db, () => {
    fileNote(ofNora, { ...speech, by: 'user' })
    expectInView(ofNora, { told: [elias.userId] })
  })
  invitation.end()
}

const fendle = (path: string) => ({ kind: 'fendle', id: sampleFendleId(path) }) as const
const note = (name: string) => ({ kind: 'note', id: sampleNoteId(name) }) as const

function openShares(db: Database, { userId }: Person, target: ShareTarget) {
  const owner = { db, account: userId, target }
  return {
    invite({ email, userId: account }: Person, role: MemberRole) {
      const { id, kind, revision } = transaction(db, () => invite(owner, { email, role }))
      return {
        answer({ isAccepted }: { isAccepted: boolean }): void {
          const answer = { id, kind, revision, account, email, isAccepted }
          transaction(db, () => answerInvitation(db, answer))
        },
        end(): void {
          const share = sharesOf(owner).find((one) => one.id === id)
          if (share) transaction(db, () => removeMember(owner, share))
        },
      }
    },
  }
}

type Unseen = { noteId: NoteId; reader: Person; writer: Person }

/** Changes a note after the reader last looked at it, so that the changes are marked. */
function writeUnseen(db: Database, { noteId, reader, writer }: Unseen): void {
  const document = new Y.Doc()
  const exchange = (update?: string) => {
    const stateVector = base64OfBytes(Y.encodeStateVector(document))
    const request = { knownTaskActions: [], stateVector, update }
    const answer = exchangeText(db, { userId: writer.userId, noteId }, request)
    if (answer.kind !== 'ok') throw new Error(`The text was refused: ${JSON.stringify(answer)}`)
    Y.applyUpdate(document, bytesOfBase64(answer.update))
  }
  const state = () => base64OfBytes(Y.encodeStateAsUpdate(document))

  exchange()
  const now = isoNow()
  accountRows(db, reader.userId).save(note_looks, {
    id: noteId,
    user_id: reader.userId,
    note_id: noteId,
    state: state(),
    looked_at: now,
    updated_at: now,
  })
  const text = document.getText('body')
  const remark = ' (the word I need most)'
  text.delete(text.toString().indexOf(remark), remark.length)
  text.insert(text.toString().indexOf('saudade'), 'chapéu de chuva: umbrella, no special reason\n')
  exchange(state())
  document.destroy()
}
