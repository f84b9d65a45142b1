import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { MatchRange } from '@fendles/core/search/evidence'
import type { SearchTerms } from '@fendles/core/search/searchTerms'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import type { FoundFile, SearchHit } from '@fendles/core/wire/search'

export type LibrarySearch = {
  query: SearchTerms
  limit: number
  /**
   * Tasks that are already on screen. They stay in the results regardless of `limit`, so that a task doesn't vanish
   * when it is ticked.
   */
  shownTasks: readonly ThingId[]
  /** Aborted when nobody waits for the answer any more. */
  signal?: AbortSignal
}

export type HitList<Hit> = { rows: Hit[]; total: number }

export type SearchAnswer = {
  notes: HitList<NoteHit>
  /** Notes by other people. */
  shared: HitList<SharedNoteHit>
  /** How many notes were left out because they are archived. */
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
  title: string
  titleHighlights: MatchRange[]
  /** The passage that matches, otherwise the beginning of the note. */
  snippet: string
  highlights: MatchRange[]
  /** "unshown" if neither the title nor the snippet contains a search term. */
  matchedIn: MatchedIn
  placeLabel: string | null
  status: string
  createdAt: string
  hasOpenTask: boolean
  /** The fendle that the note has been on longest. */
  fendleId: FendleId | null
  /** The recording that contains the terms, if the note's text doesn't. `startMs` is null if the time is unknown. */
  recording?: { id: string; startMs: number | null }
  /** The position of the match in a web page or file whose text only the server has. */
  sourceLocator?: unknown
  /** The file that contains the match. */
  file?: FoundFile
  hasAllWords?: SearchHit['hasAllWords']
}

export type SharedNoteHit = {
  id: NoteId
  title: string
  ownerName: string | null
  /** The matching line. Null if only the title matches. */
  snippet: string | null
}

type MatchedIn = 'title' | 'unshown' | SearchHit['matchedIn']

export type TaskHit = { task: TaskRow; nameHighlights: MatchRange[] }

export type PersonHit = { id: ThingId; name: string; noteCount: number }

/** A saved place, or a place where notes were written. `noteId` is the newest of those notes. */
export type PlaceHit = { name: string; noteCount: number } & (
  | { kind: 'place'; placeId: ThingId; address: string | null }
  | { kind: 'note'; noteId: NoteId }
)

export function placeHitKey(hit: PlaceHit): string {
  return hit.kind === 'place' ? `place:${hit.placeId}` : `item:${hit.noteId}`
}
