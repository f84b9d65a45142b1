import { type AgentRun, RUN_KINDS } from '../wire/agentRuns'
import type { ChangeSetDetail, LibrarianAct } from '../wire/librarian'
import { newShape } from '../wording/newShape'
import { noteCountOf } from './planTree'
import { isNewFendleAct, isPartOfUnfiling, isRemovalAct, isUnfilingAct } from './shapeActs'

export type FailureLine = { actionId: string; name: string; why: string | null }

type PlanCounts = {
  /** How many new fendles the plan contains. */
  fendles: number
  built: number
  /** How many notes were moved. */
  moved: number
  removed: number
}

/** The state of a planned new set of fendles. */
export type PlanState =
  /** "set_aside": the person declined the plan. "put_back": it was applied and then undone. */
  | { kind: 'loading' | 'error' | 'open' | 'set_aside' | 'put_back' }
  | { kind: 'applying' | 'undoing'; phrase: string; fraction: number | null }
  /** Nothing is left to decide. Parts that couldn't be applied or undone are listed. */
  | {
      kind: 'applied'
      counts: PlanCounts
      undoFailures: FailureLine[]
      buildFailures: FailureLine[]
      removeFailures: FailureLine[]
    }
  /** Some parts were applied, others are still waiting for the person's decision. */
  | {
      kind: 'partial'
      counts: PlanCounts
      buildFailures: FailureLine[]
      removeFailures: FailureLine[]
    }

type Known = {
  detail: ChangeSetDetail | undefined
  detailFailed: boolean
  /** Newest first. */
  runs: readonly AgentRun[]
  /** The progress of acts that this device has just sent. */
  applying: { applied: number; total: number } | null
}

export function planState({ detail, detailFailed, runs, applying }: Known): PlanState {
  if (!detail) return { kind: detailFailed ? 'error' : 'loading' }
  const { changeSet, actions } = detail
  const planRuns = runs.filter(({ summary }) => summary?.changeSetId === changeSet.id)
  const run = activeRun(planRuns)
  if (run) {
    const kind = run.kind === RUN_KINDS.undo ? 'undoing' : 'applying'
    return { kind, ...planProgress(run, actions) }
  }
  if (applying) {
    const sent = { kind: RUN_KINDS.apply, summary: applying }
    return { kind: 'applying', ...planProgress(sent, actions) }
  }

  const withStatus = (status: string) => actions.filter((act) => act.status === status)
  const [proposed, applied, undone] = [
    withStatus('proposed'),
    withStatus('applied'),
    withStatus('undone'),
  ]
  if (applied.length === 0) {
    if (undone.length > 0) return { kind: 'put_back' }
    return { kind: proposed.length > 0 ? 'open' : 'set_aside' }
  }
  const reasons = failureReasons(planRuns)
  const lineOf = (act: LibrarianAct): FailureLine => ({
    actionId: act.id,
    name: failedName(act),
    why: reasons.get(act.id) ?? null,
  })
  const counts = planCounts(actions)
  const failedActs = withStatus('declined').filter(({ id }) => reasons.has(id))
  const notDone = [...proposed, ...failedActs]
  const failures = {
    buildFailures: notDone.filter((act) => !isRemovalAct(act)).map(lineOf),
    removeFailures: notDone
      .filter(isRemovalAct)
      .map(lineOf)
      .map((line) => ({ ...line, why: line.why ?? newShape.stillHolds })),
  }
  if (proposed.length > 0) return { kind: 'partial', counts, ...failures }
  const undoFailures = undone.length > 0 ? applied.map(lineOf) : []
  return { kind: 'applied', counts, undoFailures, ...failures }
}

function activeRun(runs: readonly AgentRun[]): AgentRun | undefined {
  const unfinished = runs.filter(({ finishedAt }) => !finishedAt)
  return (
    unfinished.find(({ kind }) => kind === RUN_KINDS.apply) ??
    unfinished.find(({ kind }) => kind === RUN_KINDS.undo)
  )
}

function planCounts(actions: readonly LibrarianAct[]): PlanCounts {
  const applied = actions.filter(({ status }) => status === 'applied')
  return {
    fendles: actions.filter(isNewFendleAct).length,
    built: applied.filter(isNewFendleAct).length,
    moved: applied
      .filter(({ opType }) => opType === 'file_cluster')
      .reduce((sum, act) => sum + noteCountOf(act), 0),
    removed: applied.filter(isRemovalAct).length,
  }
}

/** Acts are applied in order, so the count tells which ones are done, unless some have failed. */
function planProgress(
  { kind, summary }: Pick<AgentRun, 'kind' | 'summary'>,
  actions: readonly LibrarianAct[],
) {
  const total = summary?.total ?? 0
  const isUndo = kind === RUN_KINDS.undo
  const done = Math.min((isUndo ? summary?.undone : summary?.applied) ?? 0, total)
  const fraction = total > 0 ? done / total : null
  if (isUndo) return { phrase: newShape.puttingBack(done, total), fraction }
  const chosen = actions.filter(({ status }) => status === 'proposed' || status === 'applied')
  const soFar = chosen.slice(0, done)
  const removals = chosen.filter(isRemovalAct).length
  if (summary?.phase === 'old_fendles' && removals > 0) {
    return { phrase: newShape.removing(soFar.filter(isRemovalAct).length, removals), fraction }
  }
  const fendles = chosen.filter(isNewFendleAct).length
  if (fendles === 0) return { phrase: newShape.movingNotes, fraction }
  return { phrase: newShape.building(soFar.filter(isNewFendleAct).length, fendles), fraction }
}

/** If several runs tried the same act, the latest reason counts. */
function failureReasons(runs: readonly AgentRun[]): Map<string, string> {
  const failures = [...runs].reverse().flatMap(({ summary }) => summary?.failures ?? [])
  return new Map(failures.map(({ actionId, message }) => [actionId, message]))
}

function failedName(act: LibrarianAct): string {
  if (isUnfilingAct(act)) return newShape.unfiledFailure(noteCountOf(act))
  const { name, path } = act.facts
  // Two old fendles can have the same name, so the path is shown.
  return (isRemovalAct(act) && path) || name
}

/** With `unfile`, notes that fit nowhere in the plan are taken off their current fendles. */
export function shapeRequestFor(actions: readonly LibrarianAct[], unfile: boolean) {
  const proposed = actions.filter(({ status }) => status === 'proposed')
  const isDeclined = (act: LibrarianAct) => !unfile && isPartOfUnfiling(act)
  return {
    apply: proposed.filter((act) => !isDeclined(act)),
    decline: proposed.filter(isDeclined),
  }
}
