import { keptTextNoteTitle } from '@fendles/app/parts/notes/kept/keptTextWording'
import type { KeptText } from '@fendles/client/note-text/keptText'
import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import type { RefusedNote } from '@fendles/client/upload/refusedNotes'
import { cutText } from '@fendles/core/values/cutText'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from '@fendles/core/wire/refusals'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { isFendleMove, isGone, nameNow, nameSent, reasonOf, waitsForConsent } from './notTaken'
import { nameAndPreview } from './refusedNoteText'

/** The first line of an untitled note can be long, but a message has little room. */
const MAX_NAME_LENGTH = 60

/** Reports changes that couldn't be saved on the server. Null if there are none. */
export function notTakenToastMessage(
  changes: NotTakenChange[],
  notes: RefusedNote[],
  texts: KeptText[] = [],
): string | null {
  const total = changes.length + notes.length + texts.length
  const areMoves = changes.length === total && changes.every(isFendleMove)
  if (total > 0 && areMoves) return moveMessage(changes)
  if (total > 1) return failure({ verb: 'save', object: count(total, 'change') })
  const [change] = changes
  const [note] = notes
  const [text] = texts
  if (note) return noteMessage(note)
  if (text) return keptTextMessage(text)
  return change ? changeMessage(change) : null
}

/** Notes that were moved together are usually refused together, so they share one message. */
function moveMessage(moves: NotTakenChange[]): string {
  const [move, another] = moves
  const name = move && nameNow(move)
  const one = name ? quoted(name) : 'that note'
  const whose = another ? 'their' : 'its'
  const [reason, otherReason] = new Set(moves.map((one) => whyNotMoved(one, whose)))
  return failure({
    verb: 'move',
    object: another ? count(moves.length, 'note') : one,
    detail: [otherReason === undefined ? reason : null, move && !another ? whereNow(move) : null]
      .filter(Boolean)
      .join(', '),
  })
}

function whereNow({ code, fendleNames }: NotTakenChange): string | null {
  if (!fendleNames) return null
  return `${code === FENDLES_CHANGED_CODE ? 'now' : 'still'} on ${fendleNames}`
}

function whyNotMoved(change: NotTakenChange, whose: 'its' | 'their'): string | null {
  const { code } = change
  if (code === FENDLE_NOT_FOUND_CODE) return 'that fendle no longer exists'
  if (code === FENDLES_CHANGED_CODE) return `${whose} fendles had changed somewhere else`
  return waitsForConsent(change) ? whoJoined(change) : null
}

/** The server's sentence names the people. */
function whoJoined(change: NotTakenChange): string {
  return reasonOf(change).replace(/\.$/, '')
}

function noteMessage(note: RefusedNote): string {
  const { name } = nameAndPreview(note)
  return failure({ verb: 'send', object: quoted(name), detail: 'it stays on this phone' })
}

function keptTextMessage(text: KeptText): string {
  const title = keptTextNoteTitle(text)
  const where = title ? quoted(title) : 'a shared note'
  return failure({
    verb: 'send',
    object: `what you wrote in ${where}`,
    detail: 'it stays on this phone',
  })
}

function changeMessage(change: NotTakenChange): string {
  const [sentName, currentName] = [nameSent(change), nameNow(change)]
  if (isGone(change)) {
    const object = sentName ? quoted(sentName) : 'that change'
    return failure({ verb: 'save', object, detail: 'gone from this phone' })
  }
  if (sentName && currentName && sentName !== currentName) {
    const detail = `back to ${quoted(currentName)}`
    return failure({ verb: 'save', object: quoted(sentName), detail })
  }
  if (waitsForConsent(change)) {
    const object = currentName ? quoted(currentName) : 'that note'
    return failure({ verb: 'add', object, detail: whoJoined(change) })
  }
  const object = currentName ? `a change to ${quoted(currentName)}` : 'that change'
  return failure({ verb: 'save', object })
}

function quoted(name: string): string {
  return `“${cutText(name, MAX_NAME_LENGTH).trimEnd()}”`
}
