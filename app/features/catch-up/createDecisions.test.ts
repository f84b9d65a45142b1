import { NO_FACTS } from '@fendles/core/librarian/describeAct'
import { expect, test, vi } from 'vitest'
import type { CatchUpCard } from './catchUpCards'
import { createDecisions, type DecisionPorts, type Refusals } from './createDecisions'
import { decidedRows } from './doneRows'

const card = (id: string): CatchUpCard => ({
  id,
  kind: 'filing',
  origin: { from: 'change_set', changeSetId: 'night' },
  act: {
    id,
    opType: 'move_item',
    summary: id,
    facts: NO_FACTS,
    status: 'proposed',
    rationale: null,
    payload: null,
    targetItemId: null,
    targetCategoryId: null,
  },
})
const [a, b, c, d] = ['a', 'b', 'c', 'd'].map(card) as [
  CatchUpCard,
  CatchUpCard,
  CatchUpCard,
  CatchUpCard,
]

function setUp(...failingIds: string[]) {
  const carry = vi.fn(async (cards: readonly CatchUpCard[]): Promise<Refusals> => {
    return new Map(cards.flatMap(({ id }) => (failingIds.includes(id) ? [[id, 'It moved.']] : [])))
  })
  const tell = vi.fn<DecisionPorts['tell']>()
  const both = { accepted: carry, skipped: carry }
  const decisions = createDecisions({ carryOut: both, takeBack: both, tell })
  const rows = () =>
    decidedRows([...decisions.get().values()]).map(({ text, state }) => `${text}, ${state}`)
  return { carry, tell, decisions, rows }
}

test('ignores a second decision about a card while the first is being sent', async () => {
  const { carry, decisions, rows } = setUp()
  const swiped = decisions.accept([a])
  expect(rows()).toEqual(['1 note moved, sending'])
  await decisions.skip([a, b])
  await swiped
  expect(carry.mock.calls).toEqual([[[a]], [[b]]])
  expect(rows()).toEqual(['1 note moved, done', '1 skipped, done'])
})

test('brings back a card if its decision fails, and tells the person', async () => {
  const { tell, decisions, rows } = setUp('b')
  await decisions.accept([a, b, c])
  expect(rows()).toEqual(['2 notes moved, done'])
  expect(tell).toHaveBeenCalledWith(expect.objectContaining({ triedCount: 3, isUndo: false }))
  // The card that failed can be decided again.
  await decisions.skip([b])
  expect([...decisions.get().keys()]).toEqual(['a', 'c'])
})

test('forgets only the decisions that have already been sent', async () => {
  const { decisions, rows } = setUp()
  await decisions.accept([a])
  const sending = decisions.skip([b])
  decisions.forgetSettled()
  expect(rows()).toEqual(['1 skipped, sending'])
  await sending
  expect(rows()).toEqual(['1 skipped, done'])
})

test('undoing restores only the cards that were skipped together', async () => {
  const { decisions, rows } = setUp()
  await decisions.skip([a])
  await decisions.skip([b, c])
  await decisions.skip([d])
  // The first row is for `a` and `d`, which were skipped one by one.
  expect(rows()).toEqual(['2 skipped, done', '2 skipped, done'])
  const together = decidedRows([...decisions.get().values()])[1]
  await decisions.undo('skipped', together?.undoable ?? [])
  expect([...decisions.get().keys()]).toEqual(['a', 'd'])
})
