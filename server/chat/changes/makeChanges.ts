import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import type { ServerContext } from '../../context'
import { actsOfSet } from '../../librarian/acts/changeSets'
import { openProposals } from '../../librarian/acts/openProposals'
import { type ProposedAct, readAct, subjectsOf } from '../../librarian/acts/proposedAct'
import { readSettings } from '../../people/personSettings'
import { chat_turns } from '../../storage/serverTables'
import { plainWords } from '../found/shownWords'
import { tellingWords } from '../found/tellingWords'
import { doneActions, proposedChanges } from '../messages'
import type { Turn } from '../turns'
import { type PlannedWish, planWish, type WishContext, WishProblemError } from './planWish'
import { notesOfQuestion } from './subject'
import type { Wish } from './wish'

type Changed = {
  /** What was done, and what wasn't, as lines of the answer. */
  said: string[]
  /** The notes that changed. */
  noteIds: NoteId[]
}

/**
 * Does what the person asks for where "Undo" takes it back whole, and proposes the rest. Each wish is
 * done as a whole or not at all.
 */
export async function makeChanges(
  context: ServerContext,
  turn: Turn,
  wishes: readonly Wish[],
): Promise<Changed> {
  const { rows, question, stopped } = turn
  const { timezone, locale } = readSettings(rows.db, rows.account)
  const wishContext: WishContext = {
    rows,
    now: new Date(),
    zone: timezone ?? 'UTC',
    dayFirst: locale !== null && writesDayFirst(locale),
    subject: notesOfQuestion(turn),
    notesSaying: (words) => {
      const concepts = tellingWords(words)
      return context.meaning.notesSaying(rows.account, { concepts, filters: question.filters })
    },
    newFendles: [],
  }
  const planned: PlannedWish[] = []
  const problems: string[] = []
  for (const wish of wishes) {
    try {
      planned.push(await planWish(wishContext, wish))
    } catch (error) {
      if (!(error instanceof WishProblemError)) throw error
      problems.push(`${error.message} Nothing was changed${wishes.length > 1 ? ' there' : ''}.`)
    }
  }
  stopped.throwIfAborted()
  const atOnce = planned.filter(({ needsWord }) => !needsWord)
  const refusals = await doAtOnce(
    context,
    turn,
    atOnce.flatMap(({ acts }) => acts),
  )
  const toReview = planned.flatMap(({ acts, needsWord }) => (needsWord ? acts : []))
  const isProposed = await propose(context, turn, toReview)
  const done = refusals.length > 0 ? refusals : atOnce.map(({ said }) => said)
  const isShown = planned.some((wish) => wish.isShown)
  const lookOver = isShown
    ? 'Others would see this. Look it over before it happens.'
    : 'Look this over before it happens.'
  const waiting = isProposed ? [lookOver] : []
  const noteIds = atOnce.flatMap((wish) => wish.noteIds)
  return {
    said: [...done, ...problems, ...waiting].map(plainWords),
    noteIds: [...new Set(noteIds)].filter((id) => rows.find(notes, id)?.deleted_at === null),
  }
}

/** Gives why acts were refused. */
async function doAtOnce(
  { librarian, filing }: ServerContext,
  { rows, id: turnId, threadId, tell, stopped }: Turn,
  acts: readonly ProposedAct[],
): Promise<string[]> {
  if (acts.length === 0) return []
  const { account } = rows
  const [{ opType: name } = { opType: '' }] = acts
  tell({ type: 'tool_call', name, status: 'started' })
  // The turn knows the set before there is one: whatever is done then has its receipt already.
  const id = newId()
  rows.update(chat_turns, turnId, { done_set_id: id })
  await librarian.proposeActs({ id, account, threadId, source: 'chat', title: TITLE, acts })
  const actIds = actsOfSet(rows, id).map((act) => act.id)
  const { failed } = await librarian.applyActs({ account, actIds, by: 'person', stopped })
  // What wasn't done now must not wait for the person's word.
  await librarian.declineActs({ account, actIds })
  await filing.fileNew(account)
  for (const { undoToken = '', ...applied } of doneActions(rows, { done_set_id: id })) {
    tell({ type: 'action_applied', ...applied, undoToken })
  }
  tell({ type: 'tool_call', name, status: 'done' })
  return [...new Set(failed.map(({ message }) => message))]
}

async function propose(
  { librarian }: ServerContext,
  { rows, id: turnId, threadId, tell }: Turn,
  acts: readonly ProposedAct[],
): Promise<boolean> {
  if (acts.length === 0) return false
  const id = newId()
  rows.update(chat_turns, turnId, { proposed_set_id: id })
  const { account } = rows
  const earlier = openProposals(rows, 'chat').filter((stored) =>
    isAskedAgain(readAct(stored), acts),
  )
  await librarian.proposeActs({ id, account, threadId, source: 'chat', title: TITLE, acts })
  await librarian.declineActs({ account, actIds: earlier.map((act) => act.id) })
  for (const set of proposedChanges(rows, { proposed_set_id: id })) {
    tell({ type: 'change_set_proposed', ...set })
  }
  return true
}

/** Who asks once more for the same has one answer to give. */
function isAskedAgain(earlier: ProposedAct, acts: readonly ProposedAct[]): boolean {
  const ids = subjectsOf(earlier)
  return acts.some(
    (act) => act.opType === earlier.opType && subjectsOf(act).some((id) => ids.includes(id)),
  )
}

const TITLE = 'Changes you asked for'
