import { type FendleId, type NoteId, newId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import { NoAnswerError } from '../../ai/ai'
import type { Job } from '../../jobs/jobs'
import { isAiAllowed } from '../../people/personSettings'
import { agent_runs, sorted_notes } from '../../storage/serverTables'
import { filingsOf } from '../acts/filings'
import type { Asker } from '../model/asker'
import {
  type LibrarianContext,
  type LibrarianWork,
  openLibrarianWork,
} from '../model/librarianWork'
import { addSpent } from '../model/spending'
import { endRun, updateRun } from '../runs/agentRuns'
import type { Sorted } from './actsOfShape'
import { designFendles, type PlannedFendle } from './designFendles'
import { fendlesToKeep, notesToShape } from './libraryToShape'
import { proposeShape } from './proposeShape'
import { MAX_NOTES_SORTED, sortNotes } from './sortNotes'

/** Enough titles for the model to see what somebody collects. */
const MAX_TITLES = 300
const MAX_TITLE_LENGTH = 120
const QUESTIONS_AT_ONCE = 4
/** If the model stops answering while notes are sorted, the job is retried after a pause, at most this many times. */
const MAX_RETRIES = 4

/** Stored with the run, so that a restarted server can continue. */
type Progress = {
  planned: PlannedFendle[] | null
  /** How often the job was retried because the model stopped answering. */
  silent: number
}

class ModelSilentError extends NoAnswerError {
  override name = 'ModelSilentError'
}

type Asking = {
  work: LibrarianWork
  asker: Asker
  noteIds: readonly NoteId[]
  /** Fendles that stay as they are, with their notes. */
  keptIds: ReadonlySet<FendleId>
}

/** Plans a rebuild ("a new shape") of the whole library: first the new fendles, then which notes belong on them. */
export async function planShape(
  context: LibrarianContext,
  { account, subject: runId }: Job,
  stopped: AbortSignal,
): Promise<void> {
  const work = openLibrarianWork(context, account, stopped)
  const { rows, asker } = work
  const run = rows.find(agent_runs, runId)
  if (!run || run.finished_at !== null) return
  const progress: Progress = { planned: null, silent: 0, ...JSON.parse(run.task ?? '{}') }
  const saveProgress = () => rows.update(agent_runs, runId, { task: progress })
  const earlier = JSON.parse(run.summary)
  const spent = () => (asker ? addSpent(earlier, asker.spending.summary()) : {})
  const tell = (news: object) => updateRun(rows, runId, { ...news, ...spent() })
  try {
    if (!asker) throw new NoAnswerError('No language model is available.')
    const [noteIds, keptIds] = [await notesToShape(work), await fendlesToKeep(work)]
    const asking = { work, asker, noteIds, keptIds }
    if (!progress.planned) {
      tell({ phase: 'planning' })
      progress.planned = await design(asking)
      saveProgress()
    }
    const { planned } = progress
    const isNothingPlanned = planned.length === 0
    const sorted = isNothingPlanned ? new Map() : await sortAll(asking, { runId, planned, tell })
    tell({ phase: 'writing' })
    const summary = await proposeShape(work, planned, sorted)
    endRun(rows, runId, { status: 'succeeded', ...summary, ...spent() })
  } catch (error) {
    if (stopped.aborted) throw error
    const mayComeBack = error instanceof ModelSilentError && progress.silent < MAX_RETRIES
    if (mayComeBack && isAiAllowed(context.db, account)) {
      progress.silent++
      saveProgress()
      tell({})
      throw error
    }
    console.error(error)
    endRun(rows, runId, { status: 'failed' })
  }
}

async function design({ work, asker, noteIds, keptIds }: Asking): Promise<PlannedFendle[]> {
  const { context, rows } = work
  const step = Math.ceil(noteIds.length / MAX_TITLES)
  const some = noteIds.filter((_, index) => index % step === 0)
  const titles = rows.findAll(notes, some).map((note) => {
    const title = displayTitleOf({ ...note, sourceUrl: note.source_url, recordedMs: null })
    return cutText(title, MAX_TITLE_LENGTH)
  })
  const { fendles } = context.filing.libraryFor(rows.account, [])
  const planned = await designFendles(asker, { fendles, keptIds, titles })
  if (!planned) throw new NoAnswerError('The model planned no fendles.')
  return planned
}

type Sorting = {
  runId: string
  planned: readonly PlannedFendle[]
  tell(news: object): void
}

/**
 * Sorting a whole library can take an hour, so the result of each batch is stored, and a restarted server continues
 * from there.
 */
async function sortAll(
  { work, asker, noteIds, keptIds }: Asking,
  { runId, planned, tell }: Sorting,
): Promise<Map<NoteId, Sorted>> {
  const { rows, pause } = work
  const sorted = new Map<NoteId, Sorted>()
  const add = (some: Iterable<[NoteId, Sorted]>) => {
    for (const [id, where] of some) sorted.set(id, where)
  }
  for (const earlier of rows.where(sorted_notes, Sql`"run_id" = ?`, runId)) {
    add(JSON.parse(earlier.sorted))
  }
  const isChosen = (id: NoteId) =>
    filingsOf(rows, { kind: 'note', id }).some(([fendleId]) => keptIds.has(fendleId))
  const left: NoteId[] = []
  for (const id of noteIds) {
    if (isChosen(id)) sorted.set(id, 'chosen')
    else if (!sorted.has(id)) left.push(id)
    await pause()
  }

  const batchSize = QUESTIONS_AT_ONCE * MAX_NOTES_SORTED
  for (let start = 0; start < left.length; start += batchSize) {
    // Devices expect the number of notes as "edges".
    tell({
      phase: 'looking',
      edgesDone: noteIds.length - left.length + start,
      edgesTotal: noteIds.length,
    })
    const some = left.slice(start, start + batchSize)
    const questions = Array.from({ length: Math.ceil(some.length / MAX_NOTES_SORTED) }, (_, nth) =>
      rows.findAll(notes, some.slice(nth * MAX_NOTES_SORTED, (nth + 1) * MAX_NOTES_SORTED)),
    )
    const answers = await Promise.all(questions.map((asked) => sortNotes(asker, planned, asked)))
    if (answers.every((answer) => answer === null)) {
      throw new ModelSilentError('The model sorted no notes.')
    }
    const found = new Map(answers.flatMap((answer) => [...(answer ?? [])]))
    // Notes without an answer stay where they are.
    const all = some.map((id): [NoteId, Sorted] => [id, found.get(id) ?? 'unsure'])
    rows.insert(sorted_notes, { id: newId(), run_id: runId, sorted: all })
    add(all)
  }
  return sorted
}
