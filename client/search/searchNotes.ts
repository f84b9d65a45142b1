import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import type { LibraryReader } from '../database/port'
import { noteHitsOfRows } from './noteHits'
import type { HitList, LibrarySearch, NoteHit } from './searchAnswer'
import { spokenHits, spokenNotes } from './spokenNotes'
import { writtenNotes } from './writtenNotes'

type FoundNotes = { notes: HitList<NoteHit>; archived: number }

/** Notes that contain the terms only in a recording come last. */
export async function searchNotes(
  db: LibraryReader,
  question: SearchQuestion,
  wanted: LibrarySearch,
): Promise<FoundNotes> {
  const { terms } = wanted.query
  const written = await writtenNotes(db, question, wanted)
  wanted.signal?.throwIfAborted()
  const [hits, spoken] = await Promise.all([
    noteHitsOfRows(db, written.bestMatches, terms),
    spokenNotes(db, question, { query: wanted.query, writtenMatches: written.all }),
  ])
  const included = spoken.filter(({ isArchived }) => question.includeArchived || !isArchived)
  const inRecordings = await spokenHits(db, included.slice(0, wanted.limit - hits.length), terms)
  const total = written.total + spoken.length
  const archived = written.archived + spoken.length - included.length
  return {
    notes: {
      rows: [...hits, ...inRecordings],
      total: question.includeArchived ? total : total - archived,
    },
    archived: question.includeArchived ? 0 : archived,
  }
}
