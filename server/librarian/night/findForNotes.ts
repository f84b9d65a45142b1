import { APPROVAL_ASK_THRESHOLD } from '@fendles/core/filing/approval'
import type { NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { FilingLibrary } from '../../filing/askForFendles'
import { wasTurnedDown } from '../../filing/fileNewNote'
import { textOfNote } from '../../filing/noteStems'
import { chosenFendlesOfNote, fendlesOfNote } from '../../operations/noteFilings'
import { librarian_looks } from '../../storage/serverTables'
import { isFree } from '../acts/freeActs'
import type { ProposedAct } from '../acts/proposedAct'
import { askForFits, type Fit, MAX_NOTES_ASKED } from './askForFits'
import { inboxNotes } from './inboxNotes'
import type { Found, Night, Note } from './night'

/** Nobody looks over more at once. What is left has its turn once these are decided. */
const MAX_PROPOSED = 200
/** So many notes a model is asked about in one night. */
const MAX_ASKED = 150
const MAX_GUESSES_ASKED = 50
const QUESTIONS_AT_ONCE = 3
/** One that is less sure isn't worth a question to the person. */
const WORTH_ASKING = 0.5

export type Looked = {
  found: Found[]
  /** How many notes were looked at. */
  count: number
  /** Those about which a model has answered. */
  answered: Note[]
  /** And of these, the ones that fit nowhere. */
  unplaced: Note[]
  /** Whether some have to wait for the next night. */
  isCut: boolean
}

type FoundFor = (note: Note, fit: Fit) => Found | null

/** Finds a fendle for what is in the Inbox: by a model, or by words where there is none. */
export async function findForInbox(night: Night): Promise<Looked> {
  const { context, rows, asker, waitingIds } = night
  await context.filing.readLibrary(rows.account, night.stopped)

  const foundFor: FoundFor = (note, fit) => {
    if (fit.confidence < WORTH_ASKING) return null
    const isSure = fit.confidence >= APPROVAL_ASK_THRESHOLD
    const act = moveTo(note, fit)
    return { act, isFree: isSure && isFree(rows, act) }
  }
  const looked = await askAbout(night, { ids: inboxNotes(night), max: MAX_ASKED, foundFor })
  if (asker && !asker.isGone()) return looked

  // Without a model, and where it gave no answer, their words may still tell.
  const answeredIds = new Set(looked.answered.map(({ id }) => id))
  const guess = await context.filing.guessByWords(rows.account)
  for await (const id of inboxNotes(night)) {
    if (looked.found.length + waitingIds.size >= MAX_PROPOSED) break
    const note = answeredIds.has(id) || waitingIds.has(id) ? null : night.look(id)
    if (!note) continue
    looked.count++
    const { fendleIds: [fendleId] = [], confidence = 0 } = guess(note) ?? {}
    if (!fendleId || wasTurnedDown(rows, id, fendleId)) continue
    const found = foundFor(note, { fendleId, confidence })
    if (found) looked.found.push(found)
  }
  return looked
}

/** Asks for better fendles for notes that were filed as a guess. It only ever proposes these. */
export function findForGuesses(night: Night): Promise<Looked> {
  const { context, rows, asker } = night
  const guessed = asker ? context.filing.guessedNotes(rows.account) : []
  return askAbout(night, {
    ids: guessed.filter((id) => chosenFendlesOfNote({ rows }, id).length === 0),
    max: MAX_GUESSES_ASKED,
    foundFor(note, fit) {
      const isThere = fendlesOfNote({ rows }, note.id).includes(fit.fendleId)
      const isBetter = !isThere && fit.confidence >= APPROVAL_ASK_THRESHOLD
      return isBetter ? { act: moveTo(note, fit), isFree: false } : null
    },
  })
}

function moveTo({ id }: Note, { fendleId, because }: Fit): ProposedAct {
  return { opType: 'move_item', payload: { itemId: id, categoryIds: [fendleId] }, because }
}

type Question = {
  ids: Iterable<NoteId> | AsyncIterable<NoteId>
  max: number
  foundFor: FoundFor
}

type Part = { some: Note[]; library: FilingLibrary }

/** Asks a model where notes belong, a few at a time. */
async function askAbout(night: Night, { ids, max, foundFor }: Question): Promise<Looked> {
  const { context, rows, asker } = night
  const looked: Looked = { found: [], count: 0, answered: [], unplaced: [], isCut: false }
  if (!asker) return looked
  const { asked, isCut } = await notesToAsk(night, ids, max)

  async function askAboutSome({ some, library }: Part): Promise<void> {
    const fits = asker && (await askForFits(asker, library, some))
    if (!fits) return
    looked.answered.push(...some)
    for (const note of some) {
      const fit = fits.get(note.id)
      const isNew = fit && !wasTurnedDown(rows, note.id, fit.fendleId)
      const found = isNew ? foundFor(note, fit) : null
      if (found) looked.found.push(found)
      else looked.unplaced.push(note)
    }
  }
  while (asked.length > 0 && !asker.isGone()) {
    const parts: Part[] = []
    while (parts.length < QUESTIONS_AT_ONCE && asked.length > 0) {
      const some = asked.splice(0, MAX_NOTES_ASKED)
      parts.push({ some, library: context.filing.libraryFor(rows.account, some.map(textOfNote)) })
      await night.pause()
    }
    await Promise.all(parts.map(askAboutSome))
  }
  return { ...looked, count: looked.answered.length, isCut }
}

/** Those that nobody has asked about since they were written, nor since there is a newer fendle. */
async function notesToAsk(
  { rows, waitingIds, look, pause }: Night,
  ids: Question['ids'],
  max: number,
): Promise<{ asked: Note[]; isCut: boolean }> {
  const [newest] = rows.first(fendles, { order: Sql`"created_at" DESC`, limit: 1 }, Sql`TRUE`)
  const asked: Note[] = []
  for await (const id of ids) {
    const note = waitingIds.has(id) ? null : look(id)
    await pause()
    if (!note || textOfNote(note).trim() === '') continue
    const lookedAt = rows.find(librarian_looks, id)?.looked_at ?? ''
    if (lookedAt > note.client_updated_at && lookedAt > (newest?.created_at ?? '')) continue
    if (asked.length === max) return { asked, isCut: true }
    asked.push(note)
  }
  return { asked, isCut: false }
}
