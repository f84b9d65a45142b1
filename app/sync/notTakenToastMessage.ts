import type { NotTakenChange } from '@fendles/client/reads/notTakenChanges'
import type { UnsentNote } from '@fendles/client/upload/unsentNotes'
import { cutText } from '@fendles/core/ids/cutText'
import { count } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { isGone, nameNow, nameSent } from './notTaken'
import { shownWords } from './unsentNoteWords'

/** A note without a title has a whole line for a name, and a message little room. */
const LONGEST_NAME = 60

/** What the app says once the server has refused something. */
export function notTakenToastMessage(
  changes: NotTakenChange[],
  notes: UnsentNote[],
): string | null {
  const total = changes.length + notes.length
  if (total > 1) return failure({ verb: 'save', object: count(total, 'change') })
  const [change] = changes
  const [note] = notes
  if (note) return noteMessage(note)
  return change ? changeMessage(change) : null
}

function noteMessage(note: UnsentNote): string {
  const { name } = shownWords(note)
  return failure({ verb: 'send', object: quoted(name), still: 'it stays on this phone' })
}

function changeMessage(change: NotTakenChange): string {
  const [sent, now] = [nameSent(change), nameNow(change)]
  if (isGone(change)) {
    const object = sent ? quoted(sent) : 'that change'
    return failure({ verb: 'save', object, still: 'gone from this phone' })
  }
  if (sent && now && sent !== now) {
    return failure({ verb: 'save', object: quoted(sent), still: `back to ${quoted(now)}` })
  }
  const object = now ? `a change to ${quoted(now)}` : 'that change'
  return failure({ verb: 'save', object })
}

function quoted(name: string): string {
  return `“${cutText(name, LONGEST_NAME).trimEnd()}”`
}
