import { expect, test } from 'vitest'
import { finishRecipeCook, sessionAfter } from './cookingSession'
import { testSession } from './testRecords'

test('ticks an ingredient once, and unticks only that one', () => {
  const use = (stepId: string) => ({ stepId, ingredientUseId: 'salt' })
  const tick = { type: 'check', useId: 'salt', checked: true } as const
  const ticked = ['cut', 'fry', 'cut'].reduce(
    (session, stepId) => sessionAfter(session, { ...tick, stepId }),
    testSession(),
  )
  expect(ticked.checkedUses).toEqual([use('fry'), use('cut')])
  const unticked = sessionAfter(ticked, { ...tick, stepId: 'cut', checked: false })
  expect(unticked.checkedUses).toEqual([use('fry')])
})

test('keeps the first finishing time of a cooking session', () => {
  const started = testSession({ cookingServings: 4 })
  const made = { sessionId: 'cook', note: null }
  const first = finishRecipeCook(started, { ...made, occurredAt: '2026-03-01T10:00:00Z' })
  const second = finishRecipeCook(first.session, { ...made, occurredAt: '2026-03-02T10:00:00Z' })
  expect(second.occurrence).toMatchObject({
    sessionId: 'cook',
    occurredAt: '2026-03-01T10:00:00Z',
    cookingServings: 4,
  })
  expect(() => finishRecipeCook(started, { ...made, occurredAt: 'today' })).toThrow()
})
