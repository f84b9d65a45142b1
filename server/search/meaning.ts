import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { foundTitle } from '@fendles/core/search/foundFile'
import { UNREAD_SOURCES } from '@fendles/core/search/searchOutcome'
import { cutText } from '@fendles/core/values/cutText'
import type {
  SearchByMeaningResponse,
  SearchHit,
  searchByMeaningRequestSchema,
} from '@fendles/core/wire/search'
import type { z } from 'zod'
import type { Embeddings } from '../ai/embeddings'
import type { StoredFiles } from '../files/storedFiles'
import { stemmedWords } from '../filing/noteStems'
import type { Job, Jobs } from '../jobs/jobs'
import { nextTurn } from '../jobs/nextTurn'
import { repeatInBackground } from '../jobs/repeatInBackground'
import { noteTitle } from '../notes/noteTitle'
import { isAiAllowed } from '../people/personSettings'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { findEvidence } from './findEvidence'
import { textsOfNote } from './noteTexts'
import { createPassages } from './passages'
import { shownNotesStatement } from './searchFilter'
import { type Concept, conceptsOf } from './synonyms'
import { createWordIndex } from './wordIndex'

/** How long indexing may block other requests at a time. */
const SLICE_MS = 20
/** How long a search may first spend on indexing changed notes. */
const MAX_WAIT_MS = 300
/** Longer queries are cut, because each word is looked up in the whole library. */
const MAX_QUERY_LENGTH = 300
/** The search by words only finds notes that match at least this share of the query. */
const MIN_SCORE = 0.34
/** Of how many notes the title is compared with a question. */
const MAX_READ_TITLES = 50
/** How many notes are read in one go before other requests get a turn. */
const NOTES_AT_ONCE = 1000
/** The score of a note that contains every word. Slightly below 1, because the sum of the weights may be inexact. */
const FULL_MATCH_SCORE = 0.999

type Filters = Omit<z.output<typeof searchByMeaningRequestSchema>, 'q' | 'limit' | 'offset'>

type Request = z.output<typeof searchByMeaningRequestSchema> & {
  /** The whole question, if `q` contains only some of its words. */
  question?: string
  /** Notes that match for other reasons than their words, with a score from 0 to 1. */
  alsoAbout?: ReadonlyMap<NoteId, number>
}

/** `passage` is the number of the passage that is closest to the query. */
type Candidate = { id: NoteId; score: number; passage?: number }

export type Meaning = ReturnType<typeof createMeaning>

type Parts = { db: Database; files: StoredFiles; jobs: Jobs; embeddings: Embeddings | null }

/** Finds notes by meaning: with an embedding model if there is one, and by word stems and synonyms. */
export function createMeaning({ db, files, jobs, embeddings }: Parts) {
  const passages = embeddings && createPassages(db, files, embeddings)
  const wordIndex = createWordIndex(db, files, (account, subject) => {
    if (passages) jobs.add({ kind: 'embed_note', account, subject })
  })

  const sourceBeingRead = db.prepare(Sql`SELECT 1 FROM note_sources
    WHERE account = ? AND read_status = 'reading' AND deleted_at IS NULL LIMIT 1`)

  function indexChangedNotes(): boolean {
    const end = performance.now() + SLICE_MS
    return wordIndex.takeTurns(
      end,
      (account) =>
        !isAiAllowed(db, account) || transaction(db, () => wordIndex.catchUp(account, end)),
    )
  }

  /** Returns whether all notes are indexed. */
  async function catchUp(account: AccountId): Promise<boolean> {
    const end = performance.now() + MAX_WAIT_MS
    while (performance.now() < end) {
      const endOfSlice = performance.now() + SLICE_MS
      if (transaction(db, () => wordIndex.catchUp(account, endOfSlice))) return true
      await nextTurn()
    }
    return false
  }

  function queueUnembeddedNotes(): void {
    if (!passages) return
    const accounts = db
      .prepare(Sql`SELECT user_id FROM people`)
      .all()
      .map((row) => idFrom<AccountId>(String(row.user_id)))
    for (const account of accounts.filter((one) => isAiAllowed(db, one))) {
      for (const subject of passages.unread(account)) {
        jobs.addNew({ kind: 'embed_note', account, subject })
      }
    }
  }

  async function applyFilters(
    account: AccountId,
    candidates: Candidate[],
    { filters, limit = Number.POSITIVE_INFINITY }: { filters: Filters; limit?: number },
  ): Promise<Candidate[]> {
    const { sql, params } = shownNotesStatement(filters)
    const statement = db.prepare(sql)
    const kept: Candidate[] = []
    for (let from = 0; from < candidates.length && kept.length < limit; from += NOTES_AT_ONCE) {
      const some = candidates.slice(from, from + NOTES_AT_ONCE)
      const ids = JSON.stringify(some.map(({ id }) => id))
      const found = new Set(statement.all(account, ids, ...params).map(({ id }) => String(id)))
      kept.push(...some.filter(({ id }) => found.has(id)))
      await nextTurn()
    }
    return kept.slice(0, limit)
  }

  /** Counts the archived notes that contain every word. 0 if other notes do too. */
  async function countArchived(
    account: AccountId,
    matches: readonly Candidate[],
    { concepts, filters }: { concepts: readonly Concept[]; filters: Filters },
  ): Promise<number> {
    const complete = matches.filter(({ score }) => score > FULL_MATCH_SCORE)
    const [visible] = await applyFilters(account, complete, { filters, limit: 1 })
    if (visible || complete.length === 0) return 0
    // The search by words ignores numbers that no note contains.
    if (!concepts.every((concept) => wordIndex.isInAnyNote(account, concept))) return 0
    const withArchived = { ...filters, include_archived: '1' as const }
    return (await applyFilters(account, complete, { filters: withArchived })).length
  }

  async function byWords(
    account: AccountId,
    concepts: Concept[],
    text?: string,
  ): Promise<Candidate[]> {
    return [...(await wordIndex.search(account, concepts, text))]
      .filter(([, score]) => score >= MIN_SCORE)
      .map(([id, score]) => ({ id, score }))
  }

  /** Null if there is no model or it fails. */
  async function byMeaning(
    account: AccountId,
    query: string,
    stopped: AbortSignal,
  ): Promise<Candidate[] | null> {
    try {
      const found = await passages?.search(account, query, stopped)
      return found
        ? [...found].map(([id, { score, number: passage }]) => ({ id, score, passage }))
        : null
    } catch (error) {
      console.error(error)
      return null
    }
  }

  async function hitOf(
    rows: AccountRows,
    { id, passage }: Candidate,
    query: string,
  ): Promise<SearchHit[]> {
    const note = rows.find(notes, id)
    if (!note) return []
    const closest = passage === undefined ? undefined : passages?.find(rows.account, id, passage)
    const evidence = await findEvidence(textsOfNote(rows, files, note), query, closest)
    // No `recordedMs`, because the search only shows this title until the device has the note.
    const named = { ...note, sourceUrl: note.source_url, recordedMs: null }
    return [
      {
        id,
        title: foundTitle(named, evidence.file),
        ...evidence,
        placeLabel: note.place_label,
        status: note.status,
        dueAt: note.due_at,
        createdAt: note.created_at,
        matchedVia: 'semantic',
      },
    ]
  }

  return {
    async search(
      account: AccountId,
      request: Request,
      stopped: AbortSignal,
    ): Promise<SearchByMeaningResponse> {
      const nothing = { results: [], hasMore: false, archived: 0 }
      if (!isAiAllowed(db, account)) {
        return { ...nothing, semanticAvailable: false, unavailableReason: 'ai_off' }
      }
      const { limit, offset, question = request.q, alsoAbout = new Map(), ...filters } = request
      const q = cutText(request.q, MAX_QUERY_LENGTH)
      const isIndexed = await catchUp(account)
      // If the model fails, the search still uses words and reports that results may be missing.
      const similar = await byMeaning(account, cutText(question, MAX_QUERY_LENGTH), stopped)
      const partialSources = [
        ...(isIndexed ? [] : ['notes']),
        ...(passages && !similar ? ['embeddings'] : []),
        ...(sourceBeingRead.get(account) ? [UNREAD_SOURCES] : []),
      ]
      const concepts = conceptsOf(q)
      const matches = await byWords(account, concepts, q)
      await nextTurn()
      const candidates = combineResults(addOtherMatches(matches, alsoAbout), similar ?? [])
      await nextTurn()
      const rows = accountRows(db, account)
      const isForAnswer = request.question !== undefined
      const filtered = await applyFilters(account, candidates, {
        filters,
        limit: Math.max(offset + limit + 1, isForAnswer ? MAX_READ_TITLES : 0),
      })
      if (isForAnswer) putNamedFirst(rows, filtered, question)
      const results: SearchHit[] = []
      for (const candidate of filtered.slice(offset, offset + limit)) {
        results.push(...(await hitOf(rows, candidate, q)))
        // Finding the best line can take a while, because a note can contain a whole book.
        await nextTurn()
      }
      return {
        results,
        hasMore: filtered.length > offset + limit,
        archived: isForAnswer ? 0 : await countArchived(account, matches, { concepts, filters }),
        semanticAvailable: true,
        ...(partialSources.length > 0 && { partialSources }),
      }
    },

    catchUp,

    /** Whether any note contains this word, a longer word that begins with it, or a synonym. */
    isInAnyNote: wordIndex.isInAnyNote,

    /** Notes that contain all of these words, with any ending. */
    async notesSaying(
      account: AccountId,
      { concepts, filters = {} }: { concepts: Concept[]; filters?: Filters },
    ): Promise<NoteId[]> {
      if (concepts.length === 0 || !isAiAllowed(db, account)) return []
      await catchUp(account)
      const withoutSynonyms = concepts.map(({ stem }) => ({ stem, synonyms: [] }))
      // The search below ignores numbers that no note contains, so "hotel 2027" would find every note with "hotel".
      if (!withoutSynonyms.every((concept) => wordIndex.isInAnyNote(account, concept))) return []
      const found = await byWords(account, withoutSynonyms)
      const all = found.filter(({ score }) => score > FULL_MATCH_SCORE)
      return (await applyFilters(account, all, { filters })).map(({ id }) => id)
    },

    /** All notes that may be about the text, closest first. */
    async find(account: AccountId, text: string, stopped: AbortSignal): Promise<NoteId[]> {
      const query = cutText(text, MAX_QUERY_LENGTH)
      await catchUp(account)
      const matches = await byWords(account, conceptsOf(query))
      const similar = await byMeaning(account, query, stopped)
      return combineResults(matches, similar ?? []).map(({ id }) => id)
    },

    forgetDeletedWords: wordIndex.forgetDeleted,

    embedNote: async (job: Job, stopped: AbortSignal) => passages?.read(job, stopped),

    /** Keeps the index up to date, including changes from before the server was last stopped. */
    start() {
      queueUnembeddedNotes()
      return repeatInBackground(indexChangedNotes)
    },
  }
}

/** Begins with notes whose title is in the question, such as "Marshall Plan" in "What did the Marshall Plan cost?". */
function putNamedFirst(rows: AccountRows, candidates: Candidate[], question: string): void {
  const asked = new Set([...stemmedWords(question)].map(({ stem }) => stem))
  const isNamed = (note: StoredRow<typeof notes>) => {
    const title = [...stemmedWords(noteTitle(rows, note))]
    // A single word is often in the question by chance.
    return title.length > 1 && title.every(({ stem }) => asked.has(stem))
  }
  const ids = candidates.map(({ id }) => id)
  const named = new Set(
    rows
      .findAll(notes, ids)
      .filter(isNamed)
      .map(({ id }) => id),
  )
  candidates.sort((a, b) => Number(named.has(b.id)) - Number(named.has(a.id)))
}

function addOtherMatches(
  candidates: Candidate[],
  alsoAbout: ReadonlyMap<NoteId, number>,
): Candidate[] {
  if (alsoAbout.size === 0) return candidates
  const candidateIds = new Set(candidates.map(({ id }) => id))
  // Notes that contain none of the words come after all that do.
  const others = [...alsoAbout].flatMap(([id, score]) =>
    candidateIds.has(id) ? [] : { id, score: score * MIN_SCORE },
  )
  const raised = candidates.map((one) => ({
    ...one,
    score: one.score + (alsoAbout.get(one.id) ?? 0),
  }))
  return [...raised, ...others]
}

/**
 * The usual constant for reciprocal rank fusion. With a much smaller one, the first result of one
 * list would come before a note that is tenth in both lists.
 */
const FUSION_CONSTANT = 60

/**
 * Combines the results by words and by meaning. Their scores aren't comparable, so this uses their ranks in both lists.
 * The search by words finds what the model misses, such as unknown names and details of long pages.
 */
function combineResults(
  byWords: readonly Candidate[],
  byMeaning: readonly Candidate[],
): Candidate[] {
  const joined = new Map<NoteId, Candidate>()
  for (const found of [byWords, byMeaning]) {
    for (const [rank, one] of sorted(found).entries()) {
      const score = (joined.get(one.id)?.score ?? 0) + 1 / (FUSION_CONSTANT + rank)
      joined.set(one.id, { ...one, score })
    }
  }
  return sorted([...joined.values()])
}

/** Ties usually put newer notes first, because most ids begin with the time of creation. */
function sorted(candidates: readonly Candidate[]): Candidate[] {
  return candidates.toSorted((a, b) => b.score - a.score || (a.id < b.id ? 1 : -1))
}
