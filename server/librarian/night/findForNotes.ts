import { APPROVAL_ASK_THRESHOLD } from '@fendles/core/filing/approval'
import type { NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { FilingLibrary } from '../../filing/askForFendles'
import { wasTurnedDown } from '../../filing/fileNewNote'
import { textOfNote } from '../../filing/noteStems'
import { chosenFendlesOfNote, fendlesOfNote } from '../../operations/noteFilings'
import { librarian_looks } from '../../storage/serverTables'
import { mayActAlone } from '../acts/mayActAlone'
import type { ProposedAct } from '../acts/proposedAct'
import type { LibrarianWork, Note } from '../model/librarianWork'
import { askForFits, type Fit, MAX_NOTES_ASKED } from './askForFits'
import { inboxNotes } from './inboxNotes'
import type { Found } from './proposeFound'

/** Without a model, the Librarian makes no more suggestions while this many are undecided. */
const MAX_PROPOSED = 200
/** How many notes of the Inbox the model is asked about in one pass. */
const MAX_ASKED = 150
/** How many notes the model is asked about in one pass because they were filed with low confidence. */
const MAX_GUESSES_ASKED = 50
const QUESTIONS_AT_ONCE = 3
const MIN_CONFIDENCE = 0.5

export type Looked = {
  found: Found[]
  /** How many notes were checked. */
  count: number
  answered: Note[]
  /** Answered notes for which no fendle is suggested. */
  unplaced: Note[]
  /** Whether there were more notes than the model is asked about in one pass. */
  isCut: boolean
}

type FoundFor = (note: Note, fit: Fit) => Found | null

/** Finds fendles for notes in the Inbox: with a model, or by comparing words if no model answers. */
export async function findForInbox(night: LibrarianWork): Promise<Looked> {
  const { context, rows, asker, waitingIds } = night
  await context.filing.readLibrary(rows.account, night.stopped)

  const foundFor: FoundFor = (note, fit) => {
    if (fit.confidence < MIN_CONFIDENCE) return null
    const isSure = fit.confidence >= APPROVAL_ASK_THRESHOLD
    const act = moveTo(note, fit)
    return { act, mayActAlone: isSure && mayActAlone(rows, act) }
  }
  const looked = await askAbout(night, { ids: inboxNotes(night), max: MAX_ASKED, foundFor })
  if (asker && !asker.isGone()) return looked

  const answeredIds = new Set(looked.answered.map(({ id }) => id))
  const guess = await context.filing.guessByWords(rows.account)
  for await (const id of inboxNotes(night)) {
    if (looked.found.length + waitingIds.size >= MAX_PROPOSED) break
    const note = answeredIds.has(id) || waitingIds.has(id) ? null : night.readNote(id)
    if (!note) continue
    looked.count++
    const { fendleIds: [fendleId] = [], confidence = 0 } = guess(note) ?? {}
    if (!fendleId || wasTurnedDown(rows, id, fendleId)) continue
    const found = foundFor(note, { fendleId, confidence })
    if (found) looked.found.push(found)
  }
  return looked
}

/** Looks for better fendles for notes that were filed with low confidence. */
export function findForGuesses(night: LibrarianWork): Promise<Looked> {
  const { context, rows, asker } = night
  const guessed = asker ? context.filing.guessedNotes(rows.account) : []
  return askAbout(night, {
    ids: guessed.filter((id) => chosenFendlesOfNote({ rows }, id).length === 0),
    max: MAX_GUESSES_ASKED,
    foundFor(note, fit) {
      const isAlreadyOn = fendlesOfNote({ rows }, note.id).includes(fit.fendleId)
      const isBetter = !isAlreadyOn && fit.confidence >= APPROVAL_ASK_THRESHOLD
      return isBetter ? { act: moveTo(note, fit), mayActAlone: false } : null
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

type Part = { notes: Note[]; library: FilingLibrary }

async function askAbout(night: LibrarianWork, { ids, max, foundFor }: Question): Promise<Looked> {
  const { context, rows, asker } = night
  const looked: Looked = { found: [], count: 0, answered: [], unplaced: [], isCut: false }
  if (!asker) return looked
  const { notesLeft, isCut } = await notesToAsk(night, ids, max)

  async function askAboutPart({ notes, library }: Part): Promise<void> {
    const fits = asker && (await askForFits(asker, library, notes))
    if (!fits) return
    looked.answered.push(...notes)
    for (const note of notes) {
      const fit = fits.get(note.id)
      const isNew = fit && !wasTurnedDown(rows, note.id, fit.fendleId)
      const found = isNew ? foundFor(note, fit) : null
      if (found) looked.found.push(found)
      else looked.unplaced.push(note)
    }
  }
  while (notesLeft.length > 0 && !asker.isGone()) {
    const parts: Part[] = []
    while (parts.length < QUESTIONS_AT_ONCE && notesLeft.length > 0) {
      const notes = notesLeft.splice(0, MAX_NOTES_ASKED)
      parts.push({ notes, library: context.filing.libraryFor(rows.account, notes.map(textOfNote)) })
      await night.pause()
    }
    await Promise.all(parts.map(askAboutPart))
  }
  return { ...looked, count: looked.answered.length, isCut }
}

/** Picks notes that the model hasn't judged since they changed or a fendle was created. */
async function notesToAsk(
  { rows, waitingIds, readNote, pause }: LibrarianWork,
  ids: Question['ids'],
  max: number,
): Promise<{ notesLeft: Note[]; isCut: boolean }> {
  const [newest] = rows.first(fendles, { order: Sql`"created_at" DESC`, limit: 1 }, Sql`TRUE`)
  const notesLeft: Note[] = []
  for await (const id of ids) {
    const note = waitingIds.has(id) ? null : readNote(id)
    await pause()
    if (!note || textOfNote(note).trim() === '') continue
    const lookedAt = rows.find(librarian_looks, id)?.looked_at ?? ''
    // Text typed offline before `lookedAt` may arrive later. Only `updated_at` shows that.
    if (lookedAt > note.updated_at && lookedAt > (newest?.created_at ?? '')) continue
    if (notesLeft.length === max) return { notesLeft, isCut: true }
    notesLeft.push(note)
  }
  return { notesLeft, isCut: false }
}
