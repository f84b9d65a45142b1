import { timeBound } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import {
  evidenceIn,
  foldedContainsTerms,
  foldForSearch,
  matchesIn,
} from '@fendles/core/search/evidence'
import {
  hasFilter,
  type SearchFilter,
  type SearchQuestion,
} from '@fendles/core/search/searchQuestion'
import { visibleNoteText } from '@fendles/core/search/visibleNoteText'
import { batchesOf } from '@fendles/core/values/batchesOf'
import type { LibraryReader } from '../database/port'
import { readOnce } from '../reads/makeRead'
import {
  type SharedNoteText,
  sharedNoteIdsRead,
  sharedNoteTextsRead,
} from '../reads/sharing/sharedNotes'
import type { HitList, LibrarySearch, SharedNoteHit } from './searchAnswer'

/** Goes through the texts of the notes, because only the person's own notes are indexed. */
export async function searchSharedNotes(
  db: LibraryReader,
  question: SearchQuestion,
  { query: { terms }, limit }: LibrarySearch,
): Promise<HitList<SharedNoteHit>> {
  if (terms.length === 0) return { rows: [], total: 0 }
  const notes = await filteredNotes(db, question)
  const texts = await foldedTexts(db, notes)
  const matches = notes.filter(({ id }) => foldedContainsTerms(texts.get(id)?.text ?? '', terms))
  return { rows: await hitsOf(db, matches.slice(0, limit), terms), total: matches.length }
}

/** The search shows these notes before anything is typed. */
export async function recentSharedNoteHits(
  db: LibraryReader,
  filter: SearchFilter,
  limit: number,
): Promise<SharedNoteHit[]> {
  return hitsOf(db, (await filteredNotes(db, filter)).slice(0, limit), [])
}

type NoteTimes = { id: NoteId; createdAt: string; editedAt: string }

/** Other people's notes can only be filtered by fendle and by date. With any other filter, there are none. */
async function filteredNotes(db: LibraryReader, filter: SearchFilter): Promise<NoteTimes[]> {
  const { fendleId, onlyHere = false, savedAfter, savedBefore, ...rest } = filter
  if (hasFilter(rest)) return []
  const visible = await readOnce(
    db,
    sharedNoteIdsRead(
      fendleId ? { kind: 'fendle', scope: { fendleId, onlyHere } } : { kind: 'all' },
    ),
  )
  return visible.filter(
    ({ createdAt }) =>
      (!savedAfter || createdAt >= timeBound(savedAfter)) &&
      (!savedBefore || createdAt < timeBound(savedBefore)),
  )
}

async function hitsOf(
  db: LibraryReader,
  notes: readonly NoteTimes[],
  terms: readonly string[],
): Promise<SharedNoteHit[]> {
  const ids = notes.map(({ id }) => id)
  const texts = await readOnce(db, sharedNoteTextsRead(ids))
  const byId = new Map(texts.map((note) => [note.id, note]))
  return ids.flatMap((id) => {
    const note = byId.get(id)
    return note ? hitOf(note, terms) : []
  })
}

function hitOf(note: SharedNoteText, terms: readonly string[]): SharedNoteHit {
  const { id, ownerName, content } = note
  const title = displayTitleOf(note)
  const evidence = evidenceIn(content ?? '', (line) => matchesIn(line, terms), { without: title })
  return { id, title, ownerName, snippet: evidence?.snippet ?? null }
}

type FoldedTexts = Map<NoteId, { editedAt: string; text: string }>

/** How many notes to read at a time, so that typing doesn't stutter. */
const NOTES_PER_BATCH = 100

/**
 * Caches the folded texts. With thousands of shared notes, reading and folding all of them at each keystroke
 * would be slow.
 */
const cachedTexts = new WeakMap<LibraryReader, FoldedTexts>()

async function foldedTexts(
  db: LibraryReader,
  notes: readonly { id: NoteId; editedAt: string }[],
): Promise<FoldedTexts> {
  const texts: FoldedTexts = cachedTexts.get(db) ?? new Map()
  cachedTexts.set(db, texts)
  const changed = notes.filter(({ id, editedAt }) => texts.get(id)?.editedAt !== editedAt)
  for (const batch of batchesOf(changed, NOTES_PER_BATCH)) {
    const editTimes = new Map(batch.map(({ id, editedAt }) => [id, editedAt]))
    for (const { id, title, content } of await readOnce(
      db,
      sharedNoteTextsRead([...editTimes.keys()]),
    )) {
      const text = foldForSearch(visibleNoteText(`${title ?? ''}\n${content ?? ''}`))
      texts.set(id, { editedAt: editTimes.get(id) ?? '', text })
    }
  }
  return texts
}
