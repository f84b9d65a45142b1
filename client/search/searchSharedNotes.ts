import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { evidenceIn, holdsAllTerms, matchesIn } from '@fendles/core/search/evidence'
import { type SearchQuestion, searchFilterKey } from '@fendles/core/search/searchQuestion'
import { seenText } from '@fendles/core/search/seenText'
import type { LibraryReader } from '../database/port'
import { readOnce } from '../reads/makeRead'
import { type SharedNoteText, sharedNoteTextsRead } from '../reads/sharing/sharedNotes'
import type { HitList, SharedNoteHit, Wanted } from './searchAnswer'

const NO_FILTER = searchFilterKey({})

/** Other people's notes that say all the words. They are few beside one's own, so each is read. */
export async function searchSharedNotes(
  db: LibraryReader,
  question: SearchQuestion,
  { query: { terms }, limit }: Wanted,
): Promise<HitList<SharedNoteHit>> {
  const { fendleId, onlyHere = false, text: _, includeArchived: __, ...others } = question
  // Of what is on them, and of when somebody saved them, this library knows nothing.
  if (terms.length === 0 || searchFilterKey(others) !== NO_FILTER) return { rows: [], total: 0 }
  const read = sharedNoteTextsRead(
    fendleId ? { kind: 'fendle', scope: { fendleId, onlyHere } } : { kind: 'all' },
  )
  const found = (await readOnce(db, read)).filter(({ title, content }) =>
    holdsAllTerms(seenText(`${title ?? ''}\n${content}`), terms),
  )
  return { rows: found.slice(0, limit).map((note) => hitOf(note, terms)), total: found.length }
}

function hitOf(note: SharedNoteText, terms: readonly string[]): SharedNoteHit {
  const { id, ownerName, content } = note
  const title = displayTitleOf(note)
  const evidence = evidenceIn(content, (line) => matchesIn(line, terms), { without: title })
  return { id, title, ownerName, snippet: evidence?.snippet ?? null }
}
