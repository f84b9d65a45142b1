import type { AccountId } from '@fendles/core/ids/recordId'
import type { ServerContext } from '../../context'
import type { Job } from '../../jobs/jobs'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { agent_runs, change_sets, librarian_acts } from '../../storage/serverTables'
import { endRun, startRun, unfinishedRuns, updateRun } from '../runs/agentRuns'
import type { ActsResult } from './acts'
import { noteIdsOf, readAct, type StoredAct } from './proposedAct'

/** Larger changes run as a background job, because the device wouldn't wait long enough. */
const MAX_NOTES_IN_REQUEST = 500
const PROGRESS_INTERVAL_MS = 500

export type Work = {
  does: 'apply' | 'undo'
  changeSetId: string
  actIds: readonly string[]
  /** The people who will see more notes or fendles, as the person has confirmed. */
  told?: readonly AccountId[]
}

const KINDS = { apply: 'change_set_apply', undo: 'change_set_undo' }

type Context = Pick<ServerContext, 'db' | 'jobs' | 'librarian'>

/** `check` may throw to refuse the work. It isn't called if the work is already running. */
export async function applyOrStartRun(
  { db, jobs, librarian }: Context,
  account: AccountId,
  work: Work,
  check: () => Promise<void>,
): Promise<ActsResult | { runId: string }> {
  const rows = accountRows(db, account)
  // If the device lost our answer and repeats its request, it gets the run that is already doing this work.
  const running = unfinishedRuns(rows, KINDS[work.does]).find(({ task }) => {
    const runningWork: Work = JSON.parse(task ?? '')
    const isAll = work.actIds.every((id) => runningWork.actIds.includes(id))
    return runningWork.changeSetId === work.changeSetId && isAll
  })
  if (running) return { runId: running.id }
  await check()
  const { changeSetId, actIds, told } = work
  const changeSetSource = rows.find(change_sets, changeSetId)?.source ?? null
  const isRebuild = changeSetSource === 'rebuild'
  // If only a part of the plan was applied, the rest wouldn't make sense on its own.
  if (isRebuild && work.does === 'undo') await librarian.dismissActs({ account, changeSetId })
  // Always start a run for a rebuild, because the home screen reads the rebuild's result from it.
  if (!isRebuild && sizeOf(rows, work) <= MAX_NOTES_IN_REQUEST) {
    return work.does === 'apply'
      ? librarian.applyActs({ account, actIds, told, by: 'person' })
      : librarian.undoActs({ account, actIds, told })
  }
  const counts = { total: actIds.length, applied: 0, undone: 0 }
  const summary = { changeSetId, changeSetSource, ...counts }
  const runId = startRun(rows, { kind: KINDS[work.does], trigger: 'person', summary, task: work })
  jobs.add({ kind: 'change_library', account, subject: runId })
  return { runId }
}

function sizeOf(rows: AccountRows, { actIds }: Work): number {
  const acts = rows.findAll(librarian_acts, actIds)
  const notesOf = (act: StoredAct) => act.moved ?? noteIdsOf(readAct(act)).length
  return acts.reduce((sum, act) => sum + Math.max(1, notesOf(act)), 0)
}

/** Does the work of a background run, or continues it after a server restart. */
export async function changeLibrary(
  { db, librarian }: Context,
  { account, subject: runId }: Job,
  stopped: AbortSignal,
): Promise<void> {
  const rows = accountRows(db, account)
  const run = rows.find(agent_runs, runId)
  if (!run || run.finished_at !== null) return
  const work: Work = JSON.parse(run.task ?? '')
  const done = work.does === 'apply' ? 'applied' : 'undone'
  let reportedAt = 0
  const reportProgress = (count: number, next: string | null) => {
    if (performance.now() - reportedAt < PROGRESS_INTERVAL_MS) return
    reportedAt = performance.now()
    const phase = next === 'delete_category' ? 'old_fendles' : 'fendles'
    updateRun(rows, runId, { [done]: count, phase })
  }
  const { actIds, told } = work
  const chosen = { account, actIds, told, onProgress: reportProgress, stopped }
  const { count, failed } =
    work.does === 'apply'
      ? await librarian.applyActs({ ...chosen, by: 'person' })
      : await librarian.undoActs(chosen)
  stopped.throwIfAborted()
  const status = failed.length === 0 ? 'succeeded' : count > 0 ? 'partial' : 'failed'
  endRun(rows, runId, { status, [done]: count, failures: failed })
}

/** Marks a run as failed, because its job kept crashing the server. */
export function failRun({ db }: Pick<Context, 'db'>, { account, subject: runId }: Job): void {
  endRun(accountRows(db, account), runId, { status: 'failed' })
}
