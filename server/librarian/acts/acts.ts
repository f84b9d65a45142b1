import { isoNow } from '@fendles/core/dates/rowTime'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '@fendles/core/ids/limits'
import { type AccountId, idFrom, type NoteId, newId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { Sql } from '@fendles/core/schema/sql'
import { createTurns } from '@fendles/core/values/createTurns'
import { cutText } from '@fendles/core/values/cutText'
import type { ChangeSetSource, FailedAct, ShapeSummary } from '@fendles/core/wire/librarian'
import { giveWay } from '../../jobs/giveWay'
import { Refusal } from '../../operations/outcome'
import { isOfDeletedAccount } from '../../storage/accountGuards'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../../storage/accountRows'
import { type Database, transaction } from '../../storage/database'
import { isStorageTrouble } from '../../storage/isStorageTrouble'
import { change_sets, librarian_acts } from '../../storage/serverTables'
import type { WakeUps } from '../../sync/wakeUps'
import { actsOfSet } from './changeSets'
import { changesOf, forgetChanges, undoChange } from './changes'
import { type Doer, type Done, doAct } from './doAct'
import { type Filings, filingsOf } from './filings'
import { fendlesSeen } from './hindrance'
import { noteIdsOf, type ProposedAct, type Seen, type StoredAct, thingIdsOf } from './proposedAct'
import { type StayReason, stayWording } from './stayWording'
import { isOfShape, lastDoneFirst, storedActs } from './storedActs'
import { liveThing, thingFieldsOf } from './thingChanges'
import { withoutTurnedDown } from './turnedDown'

/** How long others wait at most while acts are done. */
const SLICE_MS = 5

type Proposal = {
  account: AccountId
  source: ChangeSetSource
  /** Without words of the library: they would outlive what they are about. */
  title: string
  acts: readonly ProposedAct[]
  /** Where notes were when the acts were decided on, if that is a while ago. */
  filings?: ReadonlyMap<string, Filings>
  shape?: ShapeSummary
  /** The conversation in which the person asked for them. */
  threadId?: string
  /** For who has to know the change set before it is there. One that is there gets these acts too. */
  id?: string
}

type Chosen = {
  account: AccountId
  actIds: readonly string[]
  /** Hears of each act that is done. */
  onDone?: (count: number, nextKind: string | null) => void
  stopped?: AbortSignal
}

/** What came of acts: how many are as asked, and why the others stay as they are. */
export type ActsResult = {
  count: number
  failed: FailedAct[]
  /** Counted ones, of which a part stays. */
  partly: FailedAct[]
}

export type LibrarianActs = ReturnType<typeof createLibrarianActs>

/** All that the Librarian changes in a library goes through here, and can be taken back here. */
export function createLibrarianActs(db: Database, wakeUps: WakeUps) {
  const queues = new Map<AccountId, ReturnType<typeof createTurns>>()
  let isStopping = false

  const halfDone = db.prepare(Sql`SELECT account, id, status FROM librarian_acts AS act
    WHERE status IN ('proposed', 'applied') AND EXISTS (SELECT 1 FROM librarian_changes AS change
        WHERE change.account = act.account AND change.act_id = act.id AND undone_at IS NULL)
      AND (status = 'proposed' OR EXISTS (SELECT 1 FROM librarian_changes AS change
        WHERE change.account = act.account AND change.act_id = act.id AND undone_at IS NOT NULL))`)

  /** One after the other, so that an act can't be done and undone at once. */
  function inTurn<Result>(account: AccountId, work: () => Promise<Result>): Promise<Result> {
    const turns = queues.get(account) ?? createTurns()
    queues.set(account, turns)
    return turns(work)
  }

  /** Takes one step, which is saved whole or not at all. */
  function take(steps: Generator<undefined, Done>): Done | null {
    try {
      const step = transaction(db, () => steps.next())
      return step.done ? step.value : null
    } catch (error) {
      if (isStorageTrouble(error) || isOfDeletedAccount(error)) throw error
      // One act that we fail at must not keep the others from being done.
      if (!(error instanceof Refusal)) console.error(error)
      const refused = error instanceof Refusal ? error.message : 'The server could not do this.'
      return { done: 0, stays: [{ refused }] }
    }
  }

  /** Does what `stepsOf` says for each act. Others get their turn after each slice. */
  async function doEach(
    { account, onDone, stopped }: Chosen,
    acts: readonly StoredAct[],
    { stepsOf, settle }: Work,
  ): Promise<ActsResult> {
    const result: ActsResult = { count: 0, failed: [], partly: [] }
    const waiting = acts.values()
    let current: { act: StoredAct; steps: Generator<undefined, Done> } | null = null

    function goOn(): boolean {
      const end = performance.now() + SLICE_MS
      while (performance.now() < end) {
        // An act that was begun is finished first.
        const act = current?.act ?? (isStopping || stopped?.aborted ? null : waiting.next().value)
        if (!act) return false
        current ??= { act, steps: stepsOf(act) }
        const done = take(current.steps)
        if (!done) continue
        current = null
        settle(act, done)
        const message = stayWording(done.stays)
        if (done.done === 0) {
          result.failed.push({ actionId: act.id, message: message ?? 'Nothing was changed.' })
        } else {
          result.count++
          if (message) result.partly.push({ actionId: act.id, message })
        }
      }
      onDone?.(result.count, current?.act.op_type ?? null)
      return true
    }
    while (transaction(db, goOn)) {
      wakeUps.wake(account)
      await giveWay()
    }
    wakeUps.wake(account)
    return result
  }

  return {
    /**
     * Keeps acts for the person to decide about, in this order, and gives the id of their change set.
     * What was turned down before is left out, unless the person asks for it anew. Null when nothing is
     * left to propose.
     */
    async proposeActs(proposal: Proposal): Promise<string | null> {
      const { account, source, title, acts, filings, shape, threadId, id = newId() } = proposal
      const rows = accountRows(db, account)
      const wanted = source === 'librarian' ? withoutTurnedDown(rows, acts) : acts
      if (wanted.length === 0) return null
      // Whatever changes while this goes on has changed since, as far as the acts know.
      const seen = await seenBy(rows, wanted, filings)
      const now = isoNow()
      const before = actsOfSet(rows, id).length
      const waiting = [...wanted.entries()].reverse()
      function keepSome(): void {
        const end = performance.now() + SLICE_MS
        while (performance.now() < end) {
          const next = waiting.pop()
          if (!next) return
          const [index, act] = next
          rows.insert(librarian_acts, {
            id: newId(),
            change_set_id: id,
            position: before + index,
            op_type: act.opType,
            payload: withPlainWords(act.payload),
            seen: seen[index],
            because: act.because ?? null,
            status: 'proposed',
            created_at: now,
          })
        }
      }
      while (waiting.length > 0) {
        // Before the first too: one act can be about a whole library, which takes a while to note down.
        await giveWay()
        transaction(db, keepSome)
      }
      // Last, as nobody sees the acts of a set that isn't there.
      const from = { source, title, shape: shape ?? null, thread_id: threadId }
      if (before === 0) rows.insert(change_sets, { id, ...from, created_at: now })
      return id
    },

    /** Takes back those of the acts that nobody has decided about, once others take their place. */
    declineActs({ account, actIds }: Pick<Chosen, 'account' | 'actIds'>): Promise<void> {
      const open = Sql`"status" = 'proposed' AND "id" ${IS_ONE_OF_SQL}`
      const rows = accountRows(db, account)
      return inTurn(account, async () =>
        rows.updateWhere(librarian_acts, { status: 'declined' }, open, JSON.stringify(actIds)),
      )
    },

    /** Does acts, in the order of their change set. Those that are done already count as done. */
    applyActs({ by, ...chosen }: Chosen & { by: Doer }): Promise<ActsResult> {
      const rows = accountRows(db, chosen.account)
      return inTurn(chosen.account, () =>
        doEach(chosen, storedActs(rows, chosen.actIds), {
          stepsOf(act) {
            if (act.status === 'applied') return settled({ done: 1, stays: [] })
            if (act.status !== 'proposed') return settled({ done: 0, stays: [noLonger(act)] })
            const now = isoNow()
            return doAct({ rows, now, madeAt: now, by, leavesShared: isOfShape(rows, act) }, act)
          },
          settle(act, { done }) {
            if (act.status !== 'proposed') return
            const now = isoNow()
            if (done === 0) {
              forgetChanges({ rows, now, madeAt: now }, act.id)
              return
            }
            const moved = changesOf(rows, act.id).filter(({ kind }) => kind === 'note').length
            const row = { status: 'applied', applied_at: now, applied_by: by, moved }
            rows.update(librarian_acts, act.id, row)
          },
        }),
      )
    },

    /** Takes acts back, the last one first. What was changed since stays as it is. */
    undoActs(chosen: Chosen): Promise<ActsResult> {
      const rows = accountRows(db, chosen.account)
      return inTurn(chosen.account, () => {
        return doEach(chosen, lastDoneFirst(storedActs(rows, chosen.actIds)), {
          stepsOf(act) {
            if (act.status === 'undone') return settled({ done: 1, stays: [] })
            if (act.status !== 'applied') return settled({ done: 0, stays: [NOT_DONE] })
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

    /** The person doesn't want these. Without ids, all that wait in the set. */
    dismissActs({ account, ...chosen }: InSet): Promise<void> {
      return inTurn(account, async () => change(accountRows(db, account), chosen, 'dismissed'))
    },

    /** Lets acts wait again that the person had skipped. */
    reopenActs({ account, ...chosen }: InSet): Promise<void> {
      return inTurn(account, async () => change(accountRows(db, account), chosen, 'proposed'))
    },

    /** A killed server leaves an act half done or half undone. Both are taken back to the end. */
    takeUp(): void {
      // Their set was still to come.
      db.exec(Sql`DELETE FROM librarian_acts WHERE change_set_id IS NOT NULL AND NOT EXISTS
        (SELECT 1 FROM change_sets WHERE account = librarian_acts.account AND id = change_set_id)`)
      for (const { account, id, status } of halfDone.all()) {
        const rows = accountRows(db, idFrom(String(account)))
        const now = isoNow()
        const context = { rows, now, madeAt: now }
        transaction(db, () => {
          if (status === 'proposed') return forgetChanges(context, String(id))
          for (const change of changesOf(rows, String(id))) undoChange(context, change)
          rows.update(librarian_acts, String(id), { status: 'undone' })
        })
      }
    },

    /** Resolves once nothing is at work any more. */
    async stop(): Promise<void> {
      isStopping = true
      await Promise.all([...queues.values()].map((turns) => turns(async () => {})))
    },
  }
}

type InSet = { account: AccountId; changeSetId: string; actIds?: readonly string[] }

function change(
  rows: AccountRows,
  { changeSetId, actIds }: Omit<InSet, 'account'>,
  status: 'dismissed' | 'proposed',
): void {
  const from = status === 'dismissed' ? 'proposed' : 'dismissed'
  const isAll = actIds ? 0 : 1
  const chosen = [changeSetId, isAll, JSON.stringify(actIds ?? [])]
  const isChosen = Sql`"change_set_id" = ? AND (? OR "id" ${IS_ONE_OF_SQL})`
  // A pass may have put the same acts into a new set while the person was still looking at this one.
  const isSame = Sql`("op_type", "payload") IN (SELECT "op_type", "payload" FROM librarian_acts
    WHERE "account" = ? AND "status" = 'declined' AND ${isChosen})`
  const ofSame = [from, rows.account, ...chosen]
  rows.updateWhere(librarian_acts, { status }, Sql`"status" = ? AND ${isSame}`, ...ofSame)
  rows.updateWhere(librarian_acts, { status }, Sql`"status" = ? AND ${isChosen}`, from, ...chosen)
}

type Work = {
  stepsOf(act: StoredAct): Generator<undefined, Done>
  /** Saved together with the last step. */
  settle(act: StoredAct, done: Done): void
}

const NOT_DONE: StayReason = { refused: 'This was never done.' }

function noLonger({ status }: StoredAct): StayReason {
  if (status === 'undone') return { refused: 'This was put back.' }
  return {
    refused: status === 'dismissed' ? 'This was skipped.' : 'A newer suggestion replaced this.',
  }
}

// biome-ignore lint/correctness/useYield: what is settled already takes no step.
function* settled(done: Done): Generator<undefined, Done> {
  return done
}

function* undoAct(rows: AccountRows, actId: string): Generator<undefined, Done> {
  const result: Done = { done: 0, stays: [] }
  const changes = changesOf(rows, actId)
  // Everything was as wanted before the act, so there is nothing to take back.
  if (changes.length === 0) return { done: 1, stays: [] }
  for (const change of changes) {
    const now = isoNow()
    const reason = undoChange({ rows, now, madeAt: now }, change)
    if (reason === null) result.done++
    else result.stays.push(reason)
    yield
  }
  return result
}

/** A model may have written them. */
function withPlainWords<Payload extends object>(payload: Payload): Payload {
  const plain = (text: unknown, maxLength: number) =>
    typeof text === 'string' ? cutText(collapseWhitespace(text), maxLength) : text
  return {
    ...payload,
    ...('name' in payload && { name: plain(payload.name, NAME_MAX_LENGTH) }),
    ...('description' in payload && {
      description: plain(payload.description, FENDLE_DESCRIPTION_MAX_LENGTH),
    }),
  }
}

/** Gives what each act would change as it is now. Others get their turn in between. */
async function seenBy(
  rows: AccountRows,
  acts: readonly ProposedAct[],
  known?: Proposal['filings'],
): Promise<Seen[]> {
  const seen: Seen[] = []
  let end = performance.now() + SLICE_MS
  for (const act of acts) {
    const filings: [NoteId, Filings][] = []
    for (const id of noteIdsOf(act)) {
      filings.push([id, known?.get(id) ?? filingsOf(rows, { kind: 'note', id })])
      if (performance.now() < end) continue
      await giveWay()
      end = performance.now() + SLICE_MS
    }
    const changed = thingIdsOf(act).flatMap((id) => liveThing(rows, id) ?? [])
    const fieldsOfThings = changed.map((one) => [one.id, thingFieldsOf(one)])
    seen.push({
      ...(filings.length > 0 && { notes: Object.fromEntries(filings) }),
      ...fendlesSeen(rows, act),
      ...(changed.length > 0 && { things: Object.fromEntries(fieldsOfThings) }),
    })
  }
  return seen
}
