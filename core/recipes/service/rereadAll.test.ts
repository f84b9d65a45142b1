import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../../ids/recordId'
import type { ReadingJob, RereadAnswer, RereadList } from '../../wire/recipes'
import { type BatchEnd, rereadDetail, runRereadBatch } from './rereadAll'

const ids = (...names: string[]) => names.map((name) => idFrom<ThingId>(name))
const list = (remaining: string[], failed: string[] = [], review?: string[]): RereadList => ({
  remaining: ids(...remaining),
  failed: ids(...failed),
  ...(review && { review: ids(...review) }),
})

type Batch = Parameters<typeof runRereadBatch>[0]

async function run(
  left: RereadList,
  answers: Partial<Record<string, RereadAnswer>>,
  overrides = {},
) {
  const requested: string[] = []
  let polls = 0
  const batch: Batch = {
    network: {
      rereadList: async () => left,
      async rereadNext(recipe) {
        requested.push(recipe)
        return answers[recipe] ?? { status: 'current' }
      },
      sourceJob: async () => ({ status: ++polls < 3 ? 'running' : 'ready' }) as ReadingJob,
    },
    stopRequested: () => false,
    aiOff: () => false,
    onlyFailed: false,
    waitForNews: async () => {},
    ...overrides,
  }
  return { end: await runRereadBatch(batch), asked: requested, polls }
}

test('reads each recipe once, and skips those that failed before', async () => {
  const running: RereadAnswer = { status: 'queued', jobId: 'job' }
  expect(await run(list(['a', 'b', 'c'], ['b']), { a: running })).toEqual({
    end: 'finished',
    asked: ['a', 'c'],
    polls: 3,
  })
})

test('reads only the recipes that failed if the person asked to retry them', async () => {
  expect((await run(list(['a', 'b'], ['b']), {}, { onlyFailed: true })).asked).toEqual(['b'])
})

test.each<
  [
    end: BatchEnd,
    when: string,
    answers: Partial<Record<string, RereadAnswer>>,
    given: Partial<Batch>,
  ]
>([
  ['balance_low', 'the balance is too low', { a: { status: 'balance_low' } }, {}],
  ['consent', 'the server asks for consent', { a: { status: 'consent_required' } }, {}],
  ['consent', 'AI is turned off', {}, { aiOff: () => true }],
  ['stopped', 'the person stops the batch', {}, { stopRequested: () => true }],
  [
    'error',
    'waiting for a recipe fails',
    { a: { status: 'queued', jobId: 'job' } },
    {
      waitForNews: async () => {
        throw new Error()
      },
    },
  ],
])('ends with "%s" if %s', async (end, _when, answers, given) => {
  expect(await run(list(['a', 'b']), answers, given)).toMatchObject({ end })
})

test.each<[RereadList | null, Partial<Parameters<typeof rereadDetail>[0]>, string]>([
  [null, {}, 'Checking how many recipes you have…'],
  [null, { listFailed: true }, 'Could not check recipes.'],
  [list(['a', 'a', 'b']), { running: true }, 'Updating recipes · 2 left'],
  [list(['a'], ['b'], ['c']), {}, '1 left to check · 1 need another try · 1 need your review'],
  [list([], [], ['c']), { end: 'finished' }, 'Finished. 1 recipe needs your review.'],
  [list([]), { end: 'finished' }, 'Finished checking your recipes.'],
  [list(['a']), { end: 'stopped' }, 'Stopped after the current recipe.'],
])('describes the progress as "$2"', (left, given, sentence) => {
  const progress = { list: left, listFailed: false, end: null, running: false, ...given }
  expect(rereadDetail(progress)).toBe(sentence)
})
