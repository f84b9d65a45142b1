import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { evidenceIn, type MatchRange } from '@fendles/core/search/evidence'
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
import { heldTextOf, type SourceLocator } from './heldSources'
import { type NoteText, textsOfNote } from './noteTexts'
import { createPassages, type Passage } from './passages'
import { shownNotesStatement } from './searchFilter'
import { type Concept, conceptsOf, mayBegin } from './synonyms'
import { createWordIndex } from './wordIndex'

/** So short that nobody notices who waits for an answer meanwhile. */
const SLICE_MS = 20
/** While notes are still being read, a search takes in a few more before it answers. */
const LONGEST_WAIT_MS = 300
/** Nobody types more, and each word is looked for in the whole library. */
const LONGEST_QUERY = 300
/** A note has to say a good part of what was asked for. */
const LEAST_SCORE = 0.34
const SNIPPET_LENGTH = 140
/** So few that nobody waits long while their rows are read. */
const NOTES_AT_ONCE = 1000
/** A sum of weights may miss 1 by a little. */
const SAYS_ALL = 0.999

type Filters = Omit<z.output<typeof searchByMeaningRequestSchema>, 'q' | 'limit' | 'offset'>

type Request = z.output<typeof searchByMeaningRequestSchema> & {
  /** Notes for which something else speaks than their words, and how much, from 0 to 1. */
  alsoAbout?: ReadonlyMap<NoteId, number>
}

type Candidate = { id: NoteId; score: number; passage?: Passage }

export type Meaning = ReturnType<typeof createMeaning>

type Parts = { db: Database; files: StoredFiles; jobs: Jobs; embeddings: Embeddings | null }

/** Finds notes by what they mean: by a model, or else by the stems of words and their synonyms. */
export function createMeaning({ db, files, jobs, embeddings }: Parts) {
  const passages = embeddings && createPassages(db, files, embeddings)
  const words = createWordIndex(db, files, (account, subject) => {
    if (passages) jobs.add({ kind: 'embed_note', account, subject })
  })

  function followAll(): boolean {
    const end = performance.now() + SLICE_MS
    return words.takeTurns(
      end,
      (account) => !isAiAllowed(db, account) || transaction(db, () => words.catchUp(account, end)),
    )
  }

  /** Says whether all notes are read. */
  async function catchUp(account: AccountId): Promise<boolean> {
    const end = performance.now() + LONGEST_WAIT_MS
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
    { filters, most = Number.POSITIVE_INFINITY }: { filters: Filters; most?: number },
  ): Promise<Candidate[]> {
    const { sql, params } = shownNotesStatement(filters)
    const statement = db.prepare(sql)
    const shown: Candidate[] = []
    for (let from = 0; from < candidates.length && shown.length < most; from += NOTES_AT_ONCE) {
      const some = candidates.slice(from, from + NOTES_AT_ONCE)
      const ids = JSON.stringify(some.map(({ id }) => id))
      const found = new Set(statement.all(account, ids, ...params).map(({ id }) => String(id)))
      shown.push(...some.filter(({ id }) => found.has(id)))
      await nextTurn()
    }
    return shown.slice(0, most)
  }

  async function byWords(account: AccountId, concepts: Concept[]): Promise<Candidate[]> {
    return [...(await words.search(account, concepts))]
      .filter(([, score]) => score >= LEAST_SCORE)
      .map(([id, score]) => ({ id, score }))
  }

  /** The notes that the model hasn't read yet are found by their words. */
  async function byPassages(
    account: AccountId,
    { query, concepts }: { query: string; concepts: Concept[] },
    stopped: AbortSignal,
  ): Promise<Candidate[] | null> {
    if (!passages) return null
    const found = await passages.search(account, query, stopped)
    const close = [...found].map(([id, { score, number }]) => {
      return { id, score, passage: passages.find(account, id, number) }
    })
    const unread = new Set(passages.unread(account))
    const others = await byWords(account, concepts)
    return [...close, ...others.filter(({ id }) => unread.has(id))]
  }

  /** Null while the model fails, and without one. */
  function closeTo(
    account: AccountId,
    question: { query: string; concepts: Concept[] },
    stopped: AbortSignal,
  ): Promise<Candidate[] | null> {
    return byPassages(account, question, stopped).catch((error) => {
      console.error(error)
      return null
    })
  }

  function hitOf(rows: AccountRows, { id, passage }: Candidate, concepts: Concept[]): SearchHit[] {
    const note = rows.find(notes, id)
    if (!note) return []
    return [
      {
        id,
        // A device that has the note names it itself, also one without words.
        title: displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs: null }),
        ...bestEvidence(textsOfNote(rows, files, note), concepts, passage),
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
      const { limit, offset, alsoAbout = new Map(), ...filters } = request
      const q = cutText(request.q, LONGEST_QUERY)
      const isRead = await catchUp(account)
      // Without the model the words still find something, and the person hears that it isn't all.
      const concepts = conceptsOf(q)
      const close = await closeTo(account, { query: q, concepts }, stopped)
      const partialSources = [
        ...(isRead ? [] : ['notes']),
        ...(passages && !close ? ['embeddings'] : []),
      ]
      const found = close ?? (await byWords(account, concepts))
      await nextTurn()
      const candidates = withOthers(found, alsoAbout)
      await nextTurn()
      // Of equals the newest first, as ids begin with their time.
      candidates.sort((a, b) => b.score - a.score || (a.id < b.id ? 1 : -1))
      const shown = await shownOf(account, candidates, { filters, most: offset + limit + 1 })
      const rows = accountRows(db, account)
      const results: SearchHit[] = []
      for (const candidate of shown.slice(offset, offset + limit)) {
        results.push(...hitOf(rows, candidate, concepts))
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
      const query = cutText(text, LONGEST_QUERY)
      await catchUp(account)
      const concepts = conceptsOf(query)
      const found = await closeTo(account, { query, concepts }, stopped)
      return (found ?? (await byWords(account, concepts)))
        .sort((a, b) => b.score - a.score)
        .map(({ id }) => id)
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

type FoundIn = Pick<SearchHit, 'snippet' | 'highlights' | 'matchedIn' | 'sourceLocator'>

/** The words that say most of what was looked for, or else those that mean it. */
function bestEvidence(
  texts: NoteText[],
  concepts: Concept[],
  passage: Passage | undefined,
): FoundIn {
  const find = (line: string) => rangesOf(concepts, line)
  const [best] = texts
    .map((text) => ({ text, evidence: evidenceIn(text.text.normalize('NFC'), find) }))
    .sort((a, b) => (b.evidence?.highlights.length ?? 0) - (a.evidence?.highlights.length ?? 0))
  if (best?.evidence) {
    const { text, evidence } = best
    const quote = evidence.snippet.replace(/^…|…$/g, '')
    return { ...evidence, matchedIn: text.matchedIn, sourceLocator: locatorOf(text, quote) }
  }
  const meant = passage ?? texts[0]
  const line = meant?.text.split('\n').find((one) => one.trim() !== '') ?? ''
  const snippet = cutText(collapseWhitespace(line), SNIPPET_LENGTH)
  return { snippet, highlights: [], matchedIn: meant?.matchedIn ?? 'content' }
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
  const { text, fieldRevision } = heldTextOf(held)
  const start = text.indexOf(quote)
  if (start === -1) return
  const range = { start, end: start + quote.length }
  return { ref: held.wish, revision: String(fieldRevision), range, quote }
}
