import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '@fendles/core/limits/limits'
import { Sql } from '@fendles/core/schema/sql'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { cutText } from '@fendles/core/values/cutText'
import type { ChangeSetSource, FailedAct, ShapeSummary } from '@fendles/core/wire/librarian'
import { createPause } from '../../jobs/createPause'
import { yieldToRequests } from '../../jobs/yieldToRequests'
import { Refusal } from '../../operations/outcome'
import { expectInView, forgetMoves } from '../../sharing/inView'
import { hasLostPeople } from '../../sharing/seenByOthers'
import { isOfDeletedAccount } from '../../storage/accountGuards'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../../storage/accountRows'
import { type Database, transaction } from '../../storage/database'
import { isStorageTrouble } from '../../storage/isStorageTrouble'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import type { WakeUps } from '../../sync/wakeUps'
import { applyAct, type Doer, type Done } from './applyAct'
import { actsOfSet } from './changeSets'
import { changesOf, discardChanges, undoChange } from './changes'
import { type Filings, filingsOf } from './filings'
import { fendlesSeen } from './obstacleTo'
import { noteIdsOf, type ProposedAct, type Seen, type StoredAct, thingIdsOf } from './proposedAct'
import { type StayReason, stayWording } from './stayWording'
import { isOfShape, lastDoneFirst, storedActs } from './storedActs'
import { liveThing, thingFieldsOf } from './thingActs'
import { withoutTurnedDown } from './turnedDown'

/** How long acts may block the server's event loop before other work gets a turn. */
const SLICE_MS = 5

type Proposal = {
  account: AccountId
  source: ChangeSetSource
  /** Must not contain names or texts from the library, because the title outlives deleted notes. */
  title: string
  acts: readonly ProposedAct[]
  /** The notes' fendles when the acts were planned. If missing, the current ones are used. */
  filings?: ReadonlyMap<string, Filings>
  shape?: ShapeSummary
  threadId?: string
  /**
   * Set by callers that must know the change set's id in advance. If the change set exists, the acts are added to it.
   */
  id?: string
}

type Chosen = {
  account: AccountId
  actIds: readonly string[]
  /** The people who will see more notes or fendles, as the person has confirmed. */
  told?: readonly AccountId[]
  onProgress?: (count: number, nextKind: string | null) => void
  stopped?: AbortSignal
}

export type ActsResult = {
  count: number
  failed: FailedAct[]
  /** Acts that were only partly applied or undone. `count` includes them. */
  partly: FailedAct[]
}

export type LibrarianActs = ReturnType<typeof createLibrarianActs>

/**
 * Except for filing new notes, the Librarian changes a library only through these functions, so that each change can be
 * undone.
 */
export function createLibrarianActs(db: Database, wakeUps: WakeUps) {
  const queues = new Map<AccountId, ReturnType<typeof createSerialQueue>>()
  let isStopping = false

  const halfDone = db.prepare(Sql`SELECT account, id, status FROM librarian_acts AS act
    WHERE status IN ('proposed', 'applied') AND EXISTS (SELECT 1 FROM librarian_changes AS change
        WHERE change.account = act.account AND change.act_id = act.id AND undone_at IS NULL)
      AND (status = 'proposed' OR EXISTS (SELECT 1 FROM librarian_changes AS change
        WHERE change.account = act.account AND change.act_id = act.id AND undone_at IS NOT NULL))`)

  /** Queues the work of each account, so that an act can't be applied and undone at the same time. */
  function enqueue<Result>(account: AccountId, work: () => Promise<Result>): Promise<Result> {
    const turns = queues.get(account) ?? createSerialQueue()
    queues.set(account, turns)
    return turns(work)
  }

  function runStep(
    steps: Generator<undefined, Done>,
    { account, told = [] }: Pick<Chosen, 'account' | 'told'>,
  ): Done | null {
    const now = isoNow()
    try {
      const step = transaction(db, () => {
        const next = steps.next()
        expectInView({ rows: accountRows(db, account), now, madeAt: now }, { told: [...told] })
        return next
      })
      return step.done ? step.value : null
    } catch (error) {
      if (isStorageTrouble(error) || isOfDeletedAccount(error)) throw error
      // An act that fails must not stop the others.
      if (!(error instanceof Refusal)) console.error(error)
      const refused = error instanceof Refusal ? error.message : 'The server could not do this.'
      return { done: 0, stays: [{ refused }] }
    }
  }

  async function runActs(
    { account, told, onProgress, stopped }: Chosen,
    acts: readonly StoredAct[],
    { stepsOf, settle }: Work,
  ): Promise<ActsResult> {
    const result: ActsResult = { count: 0, failed: [], partly: [] }
    const waiting = acts.values()
    let current: { act: StoredAct; steps: Generator<undefined, Done> } | null = null

    function runSlice(): boolean {
      const end = performance.now() + SLICE_MS
      while (performance.now() < end) {
        // After a request to stop, an act that has begun is still finished.
        const act = current?.act ?? (isStopping || stopped?.aborted ? null : waiting.next().value)
        if (!act) return false
        current ??= { act, steps: stepsOf(act) }
        const outcome = runStep(current.steps, { account, told })
        if (!outcome) continue
        current = null
        settle(act, outcome)
        const message = stayWording(outcome.stays, { othersChanged: outcome.done > 0 })
        if (outcome.done === 0) {
          result.failed.push({ actionId: act.id, message: message ?? 'Nothing was changed.' })
        } else {
          result.count++
          if (message) result.partly.push({ actionId: act.id, message })
        }
      }
      onProgress?.(result.count, current?.act.op_type ?? null)
      return true
    }
    while (transaction(db, runSlice)) {
      wakeUps.wake(account)
      await yieldToRequests()
    }
    wakeUps.wake(account)
    return result
  }

  return {
    /**
     * Stores acts for the person to decide on, and returns the id of their change set. Null if there are none, or if
     * the person has turned all of them down before.
     */
    async proposeActs(proposal: Proposal): Promise<string | null> {
      const { account, source, title, acts, filings, shape, threadId, id = newId() } = proposal
      const rows = accountRows(db, account)
      const wanted = source === 'librarian' ? withoutTurnedDown(rows, acts) : acts
      if (wanted.length === 0) return null
      // When an act is applied, it usually leaves alone what has changed since this state was read.
      const seen = await readCurrentState(rows, wanted, filings)
      const now = isoNow()
      const existingCount = actsOfSet(rows, id).length
      const waiting = [...wanted.entries()].reverse()
      function storeSome(): void {
        const end = performance.now() + SLICE_MS
        while (performance.now() < end) {
          const next = waiting.pop()
          if (!next) return
          const [index, act] = next
          rows.insert(librarian_acts, {
            id: newId(),
            change_set_id: id,
            position: existingCount + index,
            op_type: act.opType,
            payload: cleanTexts(act.payload),
            seen: seen[index],
            because: act.because ?? null,
            status: 'proposed',
            created_at: now,
          })
        }
      }
      while (waiting.length > 0) {
        // Let requests through before the first act too: storing one large act can block them.
        await yieldToRequests()
        transaction(db, storeSome)
      }
      // A new change set is stored last. Until then, nobody sees its acts.
      const from = { source, title, shape: shape ?? null, thread_id: threadId }
      if (existingCount === 0) rows.insert(change_sets, { id, ...from, created_at: now })
      return id
    },

    /** Withdraws acts that are still proposed, for example because newer ones replace them. */
    withdrawActs({ account, actIds }: Pick<Chosen, 'account' | 'actIds'>): Promise<void> {
      const open = Sql`"status" = 'proposed' AND "id" ${IS_ONE_OF_SQL}`
      const rows = accountRows(db, account)
      return enqueue(account, async () =>
        rows.updateWhere(librarian_acts, { status: 'declined' }, open, JSON.stringify(actIds)),
      )
    },

    applyActs({ by, ...chosen }: Chosen & { by: Doer }): Promise<ActsResult> {
      const rows = accountRows(db, chosen.account)
      return enqueue(chosen.account, () =>
        runActs(chosen, storedActs(rows, chosen.actIds), {
          stepsOf(act) {
            if (act.status === 'applied') return finished({ done: 1, stays: [] })
            if (act.status !== 'proposed') return finished({ done: 0, stays: [whyNotOpen(act)] })
            const now = isoNow()
            return applyAct(
              { rows, now, madeAt: now, by, protectsShared: isOfShape(rows, act) },
              act,
            )
          },
          settle(act, { done }) {
            if (act.status !== 'proposed') return
            const now = isoNow()
            if (done === 0) {
              discardChanges({ rows, now, madeAt: now }, act.id)
              return
            }
            const moved = changesOf(rows, act.id).filter(({ kind }) => kind === 'note').length
            const row = { status: 'applied', applied_at: now, applied_by: by, moved }
            rows.update(librarian_acts, act.id, row)
          },
        }),
      )
    },

    /** Anything that has changed since the acts were applied is left as it is. */
    undoActs(chosen: Chosen): Promise<ActsResult> {
      const rows = accountRows(db, chosen.account)
      return enqueue(chosen.account, () => {
        return runActs(chosen, lastDoneFirst(storedActs(rows, chosen.actIds)), {
          stepsOf(act) {
            if (act.status === 'undone') return finished({ done: 1, stays: [] })
            if (act.status !== 'applied') return finished({ done: 0, stays: [NOT_DONE] })
            return undoAct(rows, act.id)
          },
          settle(act, { done }) {
            if (act.status === 'applied' && done > 0) {
              rows.update(librarian_acts, act.id, { status: 'undone' })
            }
          },
        })
      })
    },

    /** Without `actIds`, dismisses all undecided acts of the change set. */
    dismissActs({ account, ...chosen }: InSet): Promise<void> {
      return enqueue(account, async () =>
        changeStatus(accountRows(db, account), chosen, 'dismissed'),
      )
    },

    reopenActs({ account, ...chosen }: InSet): Promise<void> {
      return enqueue(account, async () =>
        changeStatus(accountRows(db, account), chosen, 'proposed'),
      )
    },

    /** Undoes acts that were half applied or half undone when the server was killed. */
    undoUnfinishedActs(): void {
      // Acts have no change set if the server was killed while it was storing them.
      db.exec(Sql`DELETE FROM librarian_acts WHERE change_set_id IS NOT NULL AND NOT EXISTS
        (SELECT 1 FROM change_sets WHERE account = librarian_acts.account AND id = change_set_id)`)
      for (const { account, id, status } of halfDone.all()) {
        const rows = accountRows(db, idFrom(String(account)))
        const now = isoNow()
        const context = { rows, now, madeAt: now }
        transaction(db, () => {
          if (status === 'proposed') return discardChanges(context, String(id))
          for (const change of changesOf(rows, String(id))) undoChange(context, change)
          rows.update(librarian_acts, String(id), { status: 'undone' })
          // The person had begun to undo the act, and had seen who would see what comes back.
          forgetMoves(db)
        })
      }
    },

    /** Starts no more acts, and resolves once the current ones are finished. */
    async stop(): Promise<void> {
      isStopping = true
      await Promise.all([...queues.values()].map((turns) => turns(async () => {})))
    },
  }
}

type InSet = { account: AccountId; changeSetId: string; actIds?: readonly string[] }

function changeStatus(
  rows: AccountRows,
  { changeSetId, actIds }: Omit<InSet, 'account'>,
  status: 'dismissed' | 'proposed',
): void {
  const from = status === 'dismissed' ? 'proposed' : 'dismissed'
  const isAll = actIds ? 0 : 1
  const chosen = [changeSetId, isAll, JSON.stringify(actIds ?? [])]
  const isChosen = Sql`"change_set_id" = ? AND (? OR "id" ${IS_ONE_OF_SQL})`
  // While the person was looking at this change set, the Librarian may have withdrawn its acts and proposed the same
  // ones in a new set. The decision applies to those too.
  const isSame = Sql`("op_type", "payload") IN (SELECT "op_type", "payload" FROM librarian_acts
    WHERE "account" = ? AND "status" = 'declined' AND ${isChosen})`
  const sameParams = [from, rows.account, ...chosen]
  rows.updateWhere(librarian_acts, { status }, Sql`"status" = ? AND ${isSame}`, ...sameParams)
  rows.updateWhere(librarian_acts, { status }, Sql`"status" = ? AND ${isChosen}`, from, ...chosen)
}

type Work = {
  stepsOf(act: StoredAct): Generator<undefined, Done>
  /** Runs in the same transaction as the last step. */
  settle(act: StoredAct, done: Done): void
}

const NOT_DONE: StayReason = { refused: 'This was never done.' }

function whyNotOpen({ status }: StoredAct): StayReason {
  if (status === 'undone') return { refused: 'This was put back.' }
  return {
    refused: status === 'dismissed' ? 'This was skipped.' : 'A newer suggestion replaced this.',
  }
}

// biome-ignore lint/correctness/useYield: there is nothing left to do.
function* finished(done: Done): Generator<undefined, Done> {
  return done
}

function* undoAct(rows: AccountRows, actId: string): Generator<undefined, Done> {
  const result: Done = { done: 0, stays: [] }
  const changes = changesOf(rows, actId)
  // Everything was already as the act wanted, so there is nothing to undo.
  if (changes.length === 0) return { done: 1, stays: [] }
  for (const change of changes) {
    const now = isoNow()
    const reason = undoChange({ rows, now, madeAt: now }, change)
    if (reason === null) {
      result.done++
      const isRestored = change.kind === 'deleted'
      if (isRestored && hasLostPeople(rows.db, idFrom(change.subject_id))) {
        result.stays.push('fendleUnshared')
      }
    } else result.stays.push(reason)
    yield
  }
  return result
}

/** Shortens names and descriptions and removes line breaks, because a model may have written them. */
function cleanTexts<Payload extends object>(payload: Payload): Payload {
  const clean = (text: unknown, maxLength: number) =>
    typeof text === 'string' ? cutText(collapseWhitespace(text), maxLength) : text
  return {
    ...payload,
    ...('name' in payload && { name: clean(payload.name, NAME_MAX_LENGTH) }),
    ...('description' in payload && {
      description: clean(payload.description, FENDLE_DESCRIPTION_MAX_LENGTH),
    }),
  }
}

async function readCurrentState(
  rows: AccountRows,
  acts: readonly ProposedAct[],
  plannedFilings?: Proposal['filings'],
): Promise<Seen[]> {
  const seen: Seen[] = []
  const pause = createPause()
  for (const act of acts) {
    const filings: [NoteId, Filings][] = []
    for (const id of noteIdsOf(act)) {
      filings.push([id, plannedFilings?.get(id) ?? filingsOf(rows, { kind: 'note', id })])
      await pause()
    }
    const liveThings = thingIdsOf(act).flatMap((id) => liveThing(rows, id) ?? [])
    const fieldsOfThings = liveThings.map((one) => [one.id, thingFieldsOf(one)])
    seen.push({
      ...(filings.length > 0 && { notes: Object.fromEntries(filings) }),
      ...fendlesSeen(rows, act),
      ...(liveThings.length > 0 && { things: Object.fromEntries(fieldsOfThings) }),
    })
  }
  return seen
}
