import { dayKeyInZone, readableZone } from '@fendles/core/dates/zones'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import type { RunDigest } from '@fendles/core/librarian/runDigest'
import { Sql } from '@fendles/core/schema/sql'
import { runToEnd } from '@fendles/core/values/runToEnd'
import { RUN_KINDS } from '@fendles/core/wire/agentRuns'
import { AiNotAllowedError } from '../../ai/openProvider'
import type { Job } from '../../jobs/jobs'
import { isAiAllowed } from '../../people/personSettings'
import { type AccountRows, accountRows } from '../../storage/accountRows'
import { transaction } from '../../storage/database'
import { agent_runs, librarian_looks } from '../../storage/serverTables'
import { bucketsOf } from '../../sync/buckets'
import { actsOfSet } from '../acts/changeSets'
import { createOpenActCheck } from '../acts/createOpenActCheck'
import { isInboxTooFull } from '../acts/rebuildProposal'
import { type LibrarianContext, openLibrarianWork } from '../model/librarianWork'
import { endRun, startRun } from '../runs/agentRuns'
import { findDescriptions } from './findDescriptions'
import { findForGuesses, findForInbox } from './findForNotes'
import { divideFullFendle, findFendlesForUnplaced } from './findNewFendles'
import { findMergesAndMoves } from './findOrder'
import { findRebuild } from './findRebuild'
import { passDigest } from './passDigest'
import { type Proposed, proposeFound } from './proposeFound'

/** Stored with the run, so that a restarted server can continue. */
type Plan = Proposed & {
  /** How many notes were checked. */
  looked: number
  isCut: boolean
  /** Notes for which the model gave an answer. */
  lookedIds: NoteId[]
  unanswered: string[]
  spent: object
  /** The last change before the pass began. Any later change is a reason for another pass. */
  reached: number
}

export function startPass(
  { db, jobs }: Pick<LibrarianContext, 'db' | 'jobs'>,
  account: AccountId,
  trigger: 'night' | 'person',
): string {
  return transaction(db, () => {
    const summary = { phase: 'reading' }
    const runId = startRun(accountRows(db, account), { kind: RUN_KINDS.pass, trigger, summary })
    jobs.add({ kind: 'look_through', account, subject: runId })
    return runId
  })
}

/** Goes through a library: makes the changes that the person's settings allow, and suggests the others. */
export async function runPass(
  context: LibrarianContext,
  { account, subject: runId }: Job,
  stopped: AbortSignal,
): Promise<void> {
  const rows = accountRows(context.db, account)
  const run = rows.find(agent_runs, runId)
  if (!run || run.finished_at !== null) return
  try {
    const plan: Plan = run.task ? JSON.parse(run.task) : await planPass(context, account, stopped)
    transaction(context.db, () => {
      rows.update(agent_runs, runId, { task: plan })
      // Saved in the same transaction as the plan. If a crash lost only the plan, the model wouldn't be asked about
      // these notes again.
      // Notes that changed while the model was working are looked at again in the next pass.
      for (const id of plan.lookedIds) {
        rows.save(librarian_looks, { id, note_id: id, looked_at: run.started_at })
      }
    })
    await finishPass(context, { rows, runId, plan }, stopped)
  } catch (error) {
    if (stopped.aborted) throw error
    // End the run even after an error. Otherwise no other pass could be started.
    if (!(error instanceof AiNotAllowedError)) console.error(error)
    endRun(rows, runId, { status: 'failed' })
  }
}

async function planPass(
  context: LibrarianContext,
  account: AccountId,
  stopped: AbortSignal,
): Promise<Plan> {
  if (!isAiAllowed(context.db, account)) throw new AiNotAllowedError()
  const reached = lastChangeIn(context, account)
  const night = openLibrarianWork(context, account, stopped)
  const { settings, asker } = night
  const inbox = await findForInbox(night)
  const today = dayKeyInZone(Date.now(), readableZone(settings.timezone))
  const [guesses, ...others] = await Promise.all([
    findForGuesses(night),
    findFendlesForUnplaced(night, inbox),
    findDescriptions(night),
    divideFullFendle(night, today),
    findMergesAndMoves(night),
    findRebuild(night),
  ])
  const found = [...inbox.found, ...guesses.found, ...others.flat()]
  if (!isAiAllowed(context.db, account)) throw new AiNotAllowedError()
  return {
    ...(await proposeFound(night, found)),
    lookedIds: [...inbox.answered, ...guesses.answered].map(({ id }) => id),
    looked: inbox.count + guesses.count,
    isCut: inbox.isCut || guesses.isCut,
    unanswered: asker?.unanswered ?? [],
    spent: asker?.spending.summary() ?? {},
    reached,
  }
}

async function finishPass(
  { db, librarian }: LibrarianContext,
  { rows, runId, plan }: { rows: AccountRows; runId: string; plan: Plan },
  stopped: AbortSignal,
): Promise<void> {
  const { account } = rows
  const { changeSetId, appliedChangeSetId, proposed, looked, isCut, unanswered } = plan
  const isAllowed = isAiAllowed(db, account)
  const autoActs = () => (appliedChangeSetId ? actsOfSet(rows, appliedChangeSetId) : [])
  const actIds = autoActs().map(({ id }) => id)
  if (isAllowed) await librarian.applyActs({ account, actIds, by: 'librarian', stopped })
  stopped.throwIfAborted()
  const applied = autoActs().filter(({ status }) => status === 'applied')
  // Leaves out acts that are no longer possible because of the person’s own changes.
  const { isStillOpen } = createOpenActCheck(rows, 'librarian')
  const waiting = autoActs().filter(
    (act) => act.status === 'proposed' && runToEnd(isStillOpen(act)),
  )
  // Having filed enough of the Inbox, the Librarian no longer suggests a rebuild.
  const suggested = proposed.filter(
    ({ opType }) => opType !== 'rebuild_library' || runToEnd(isInboxTooFull(rows)),
  )
  const isModelSilent = unanswered.length > 0
  const summary: RunDigest = {
    ...passDigest({ looked, applied, proposed: suggested, isModelSilent }),
    changeSetId,
    appliedChangeSetId: applied.length > 0 ? appliedChangeSetId : null,
    autoFailed: waiting.length,
    // Of the reasons that devices know, this one means that the pass didn't get to all notes.
    truncated: isCut ? 'tool_steps' : null,
    skipped: unanswered,
  }
  endRun(rows, runId, { status: 'succeeded', ...summary, ...plan.spent })
}

/** Whether the library has changed since the last pass began, or that pass was incomplete. */
export function hasChangedSincePass(context: LibrarianContext, account: AccountId): boolean {
  const ofPass = Sql`"kind" = ? AND "finished_at" IS NOT NULL`
  const latest = { order: Sql`"started_at" DESC`, limit: 1 }
  const [last] = accountRows(context.db, account).first(agent_runs, latest, ofPass, RUN_KINDS.pass)
  if (last?.status !== 'succeeded') return true
  const { isCut, unanswered = [], reached = 0 }: Partial<Plan> = JSON.parse(last.task ?? '{}')
  return isCut || unanswered.length > 0 || lastChangeIn(context, account) > reached
}

const lastChangeIn = ({ log }: LibrarianContext, account: AccountId): number =>
  log.checkpoint(account, '', bucketsOf(account)).lastOpId
