import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { type Evidence, evidenceIn, type MatchRange } from '@fendles/core/search/evidence'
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
import { keepLooking } from '../jobs/keepLooking'
import { nextTurn } from '../jobs/nextTurn'
import { isAiAllowed } from '../people/personSettings'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { heldLines } from './heldLines'
import { revisionOf, type SourceLocator } from './heldSources'
import { type NoteText, textsOfNote } from './noteTexts'
import { createPassages, type Passage } from './passages'
import { shownNotesStatement } from './searchFilter'
import { type Concept, conceptsOf, mayBegin } from './synonyms'
import { createWordIndex } from './wordIndex'

/** So short that nobody notices who waits for an answer meanwhile. */
const SLICE_MS = 20
/** While notes are still being read, a search takes in a few more before it answers. */
const MAX_WAIT_MS = 300
/** Nobody types more, and each word is looked for in the whole library. */
const MAX_QUERY_LENGTH = 300
/** A note has to say a good part of what was asked for. */
const MIN_SCORE = 0.34
const SNIPPET_LENGTH = 140
/** Of each text, so much is looked through for the best line. */
const READ_LENGTH = 200_000
const PIECE_LENGTH = 20_000
/** So few that nobody waits long while their rows are read. */
const NOTES_AT_ONCE = 1000
/** A sum of weights may miss 1 by a little. */
const SAYS_ALL = 0.999

type Filters = Omit<z.output<typeof searchByMeaningRequestSchema>, 'q' | 'limit' | 'offset'>

type Request = z.output<typeof searchByMeaningRequestSchema> & {
  /** The whole question, of which "q" has the words that notes say. */
  question?: string
  /** Notes for which something else speaks than their words, and how much, from 0 to 1. */
  alsoAbout?: ReadonlyMap<NoteId, number>
}

/** `passage` is the number of the passage that means most of what was asked. */
type Candidate = { id: NoteId; score: number; passage?: number }

export type Meaning = ReturnType<typeof createMeaning>

type Parts = { db: Database; files: StoredFiles; jobs: Jobs; embeddings: Embeddings | null }

/** Finds notes by what they mean: by a model, or else by the stems of words and their synonyms. */
export function createMeaning({ db, files, jobs, embeddings }: Parts) {
  const passages = embeddings && createPassages(db, files, embeddings)
  const words = createWordIndex(db, files, (account, subject) => {
    if (passages) jobs.add({ kind: 'embed_note', account, subject })
  })

  const beingRead = db.prepare(Sql`SELECT 1 FROM note_sources
    WHERE account = ? AND read_status = 'reading' AND deleted_at IS NULL LIMIT 1`)

  function followAll(): boolean {
    const end = performance.now() + SLICE_MS
    return words.takeTurns(
      end,
      (account) => !isAiAllowed(db, account) || transaction(db, () => words.catchUp(account, end)),
    )
  }

  /** Says whether all notes are read. */
  async function catchUp(account: AccountId): Promise<boolean> {
    const end = performance.now() + MAX_WAIT_MS
    while (performance.now() < end) {
      const endOfSlice = performance.now() + SLICE_MS
      if (transaction(db, () => words.catchUp(account, endOfSlice))) return true
      await nextTurn()
    }
    return false
  }

  /** The notes from before this model was set up. */
  function readWithNewModel(): void {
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

  /** The first of them that a search may show. */
  async function shownOf(
    account: AccountId,
    candidates: Candidate[],
    { filters, limit = Number.POSITIVE_INFINITY }: { filters: Filters; limit?: number },
  ): Promise<Candidate[]> {
    const { sql, params } = shownNotesStatement(filters)
    const statement = db.prepare(sql)
    const shown: Candidate[] = []
    for (let from = 0; from < candidates.length && shown.length < limit; from += NOTES_AT_ONCE) {
      const some = candidates.slice(from, from + NOTES_AT_ONCE)
      const ids = JSON.stringify(some.map(({ id }) => id))
      const found = new Set(statement.all(account, ids, ...params).map(({ id }) => String(id)))
      shown.push(...some.filter(({ id }) => found.has(id)))
      await nextTurn()
    }
    return shown.slice(0, limit)
  }

  async function byWords(account: AccountId, concepts: Concept[]): Promise<Candidate[]> {
    return [...(await words.search(account, concepts))]
      .filter(([, score]) => score >= MIN_SCORE)
      .map(([id, score]) => ({ id, score }))
  }

  /** Null while the model fails, and without one. */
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
    concepts: Concept[],
  ): Promise<SearchHit[]> {
    const note = rows.find(notes, id)
    if (!note) return []
    const meant = passage === undefined ? undefined : passages?.find(rows.account, id, passage)
    return [
      {
        id,
        // A device that has the note names it itself, also one without words.
        title: displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs: null }),
        ...(await bestEvidence(textsOfNote(rows, files, note), concepts, meant)),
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
      const nothing = { results: [], hasMore: false }
      if (!isAiAllowed(db, account)) {
        return { ...nothing, semanticAvailable: false, unavailableReason: 'ai_off' }
      }
      const { limit, offset, question = request.q, alsoAbout = new Map(), ...filters } = request
      const q = cutText(request.q, MAX_QUERY_LENGTH)
      const isRead = await catchUp(account)
      // Without the model the words still find something, and the person hears that it isn't all.
      const concepts = conceptsOf(q)
      const close = await byMeaning(account, cutText(question, MAX_QUERY_LENGTH), stopped)
      const partialSources = [
        ...(isRead ? [] : ['notes']),
        ...(passages && !close ? ['embeddings'] : []),
        ...(beingRead.get(account) ? [UNREAD_SOURCES] : []),
      ]
      const said = withOthers(await byWords(account, concepts), alsoAbout)
      await nextTurn()
      const candidates = bestFirst(said, close ?? [])
      await nextTurn()
      const shown = await shownOf(account, candidates, { filters, limit: offset + limit + 1 })
      const rows = accountRows(db, account)
      const results: SearchHit[] = []
      for (const candidate of shown.slice(offset, offset + limit)) {
        results.push(...(await hitOf(rows, candidate, concepts)))
        // Each can have a book to read through.
        await nextTurn()
      }
      return {
        results,
        hasMore: shown.length > offset + limit,
        semanticAvailable: true,
        ...(partialSources.length > 0 && { partialSources }),
      }
    },

    /** Says whether all notes are read, after reading a few more. */
    catchUp,

    /** Whether any note has that word, one that begins with it, or one that means about the same. */
    isSaid: words.isSaid,

    /** The notes that hold each of these words, whatever its ending. */
    async notesSaying(
      account: AccountId,
      { concepts, filters = {} }: { concepts: Concept[]; filters?: Filters },
    ): Promise<NoteId[]> {
      if (concepts.length === 0 || !isAiAllowed(db, account)) return []
      await catchUp(account)
      const itself = concepts.map(({ stem }) => ({ stem, synonyms: [] }))
      const found = await byWords(account, itself)
      const all = found.filter(({ score }) => score > SAYS_ALL)
      return (await shownOf(account, all, { filters })).map(({ id }) => id)
    },

    /** All notes that may be about something, the closest first. */
    async find(account: AccountId, text: string, stopped: AbortSignal): Promise<NoteId[]> {
      const query = cutText(text, MAX_QUERY_LENGTH)
      await catchUp(account)
      const said = await byWords(account, conceptsOf(query))
      const close = await byMeaning(account, query, stopped)
      return bestFirst(said, close ?? []).map(({ id }) => id)
    },

    /** Takes what deleted notes left out of the index, a little at a time. */
    forgetDeletedWords: words.forgetDeleted,

    embedNote: async (job: Job, stopped: AbortSignal) => passages?.read(job, stopped),

    /** Follows all changes of notes, also those from before the server stopped. */
    start() {
      readWithNewModel()
      return keepLooking(followAll)
    },
  }
}

function withOthers(candidates: Candidate[], alsoAbout: ReadonlyMap<NoteId, number>): Candidate[] {
  if (alsoAbout.size === 0) return candidates
  const known = new Set(candidates.map(({ id }) => id))
  const others = [...alsoAbout].flatMap(([id, score]) => (known.has(id) ? [] : { id, score }))
  const raised = candidates.map((one) => ({
    ...one,
    score: one.score + (alsoAbout.get(one.id) ?? 0),
  }))
  return [...raised, ...others]
}

/** The usual constant of reciprocal rank fusion: with less, the first of a single list would always win. */
const FUSION = 60

/**
 * Joins what was found by words and by meaning, whose scores can't be compared, by their places in both
 * lists. So a word counts that the model missed, in a long page or a name.
 */
function bestFirst(said: readonly Candidate[], close: readonly Candidate[]): Candidate[] {
  const joined = new Map<NoteId, Candidate>()
  for (const found of [said, close]) {
    for (const [place, one] of sorted(found).entries()) {
      const score = (joined.get(one.id)?.score ?? 0) + 1 / (FUSION + place)
      joined.set(one.id, { ...one, score })
    }
  }
  return sorted([...joined.values()])
}

/** Of equals the newest first, as ids begin with their time. */
function sorted(candidates: readonly Candidate[]): Candidate[] {
  return candidates.toSorted((a, b) => b.score - a.score || (a.id < b.id ? 1 : -1))
}

type FoundIn = Pick<SearchHit, 'snippet' | 'highlights' | 'matchedIn' | 'sourceLocator'>

/** The words that say most of what was looked for, or else those that mean it. */
async function bestEvidence(
  texts: NoteText[],
  concepts: Concept[],
  passage: Passage | undefined,
): Promise<FoundIn> {
  const find = (line: string) => rangesOf(concepts, line)
  let best: { text: NoteText; evidence: Evidence } | null = null
  for (const text of texts) {
    for (const piece of piecesOf(text.text)) {
      const most = best?.evidence.highlights.length ?? 0
      if (most === concepts.length) break
      const evidence = evidenceIn(piece.normalize('NFC'), find)
      if (evidence && evidence.highlights.length > most) best = { text, evidence }
      // The text can be a book.
      if (text.text.length > PIECE_LENGTH) await nextTurn()
    }
  }
  if (best) {
    const { text, evidence } = best
    const quote = evidence.snippet.replace(/^…|…$/g, '')
    return { ...evidence, matchedIn: text.matchedIn, sourceLocator: locatorOf(text, quote) }
  }
  const meant = passage ?? texts[0]
  const line = meant?.text.split('\n').find((one) => one.trim() !== '') ?? ''
  const snippet = cutText(collapseWhitespace(line), SNIPPET_LENGTH)
  return { snippet, highlights: [], matchedIn: meant?.matchedIn ?? 'content' }
}

/** The beginning of a text in pieces that end between lines, or else between words. */
function* piecesOf(text: string): Generator<string> {
  const read = text.slice(0, READ_LENGTH)
  for (let at = 0; at < read.length; ) {
    const piece = read.slice(at, at + PIECE_LENGTH)
    const isLast = at + PIECE_LENGTH >= read.length
    const end = piece.lastIndexOf('\n') + 1 || piece.lastIndexOf(' ') + 1
    const length = isLast || end === 0 ? piece.length : end
    yield piece.slice(0, length)
    at += length
  }
}

/** Where a line first names each of the things that the query asks for. */
function rangesOf(concepts: readonly Concept[], line: string): MatchRange[] {
  const words = [...stemmedWords(line)]
  return concepts
    .flatMap(({ stem, synonyms }) => {
      const found =
        words.find((one) => one.stem === stem) ??
        words.find((one) => mayBegin(stem) && one.stem.startsWith(stem)) ??
        words.find((one) => synonyms.includes(one.stem))
      return found ? { start: found.at, end: found.at + found.word.length } : []
    })
    .sort((a, b) => a.start - b.start)
}

/** Undefined for words of the note itself, which the phone opens. */
function locatorOf({ held }: NoteText, quote: string): SourceLocator | undefined {
  if (!held) return
  const line = heldLines(held.text).find(({ text }) => text.includes(quote))
  if (!line) return
  const start = line.start + line.text.indexOf(quote)
  const range = { start, end: start + quote.length }
  return { ref: held.wish, revision: revisionOf(held), range, quote }
}
