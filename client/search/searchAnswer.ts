import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { MatchRange } from '@fendles/core/search/evidence'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import type { SearchHit } from '@fendles/core/wire/search'

/** What hits have to say, and the most rows of a list. */
export type Wanted = {
  query: SearchTerms
  limit: number
  /** Tasks that the person sees. One that was ticked since stays, though it would come after the open ones. */
  shownTasks: readonly ThingId[]
}

/** The first hits, and how many there are in all. */
export type HitList<Hit> = { rows: Hit[]; total: number }

/** What the library on this device has for a question. */
export type SearchAnswer = {
  notes: HitList<NoteHit>
  /** Other people's notes. */
  shared: HitList<SharedNoteHit>
  /** Notes that were left out because they are archived. */
  archived: number
  places: HitList<PlaceHit>
  tasks: HitList<TaskHit>
  people: HitList<PersonHit>
}

export const EMPTY_SEARCH_ANSWER: SearchAnswer = {
  notes: { rows: [], total: 0 },
  shared: { rows: [], total: 0 },
  archived: 0,
  places: { rows: [], total: 0 },
  tasks: { rows: [], total: 0 },
  people: { rows: [], total: 0 },
}

export type NoteHit = {
  id: NoteId
  /** The name that the note has everywhere. */
  title: string
  titleHighlights: MatchRange[]
  /** Words of the note that say why it was found; its first ones where the title says it. */
  snippet: string
  highlights: MatchRange[]
  matchedIn: MatchedIn
  placeLabel: string | null
  status: string
  createdAt: string
  hasOpenTask: boolean
  /** The fendle on which it was filed first. */
  fendleId: FendleId | null
  /** Where it was said, if only there; the time is null where nobody knows it. */
  recording?: { id: string; startMs: number | null }
  /** Opens the place in a page or file that only the server has read. */
  sourceLocator?: unknown
}

export type SharedNoteHit = {
  id: NoteId
  title: string
  ownerName: string | null
  /** The line for which it was found, unless the title says it. */
  snippet: string | null
}

type MatchedIn = 'title' | 'unshown' | SearchHit['matchedIn']

export type TaskHit = { task: TaskRow; nameHighlights: MatchRange[] }

export type PersonHit = { id: ThingId; name: string; noteCount: number }

/** A saved place, or one that notes were written at; then with the newest of those. */
export type PlaceHit = { name: string; noteCount: number } & (
  | { kind: 'place'; placeId: ThingId; address: string | null }
  | { kind: 'note'; noteId: NoteId }
)

export function placeSearchKey(hit: PlaceHit): string {
  return hit.kind === 'place' ? `place:${hit.placeId}` : `item:${hit.noteId}`
}
