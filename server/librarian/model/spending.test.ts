import { expect, test } from 'vitest'
import { createSpending } from './spending'

test.each([
  ['input and output', 'openai/gpt-4.1-mini-2026-04-14', { input: 1e6, output: 1e6 }, 2],
  ['partly cached input', 'anthropic/claude-sonnet-5.5', { input: 1e6, cacheReads: 2e5 }, 1.62],
  ['writing to the cache', 'anthropic/claude-sonnet-5.5', { input: 0, cacheWrites: 1e6 }, 2.5],
  [
    'partly cached input of a model that has no special price for it',
    'openai/gpt-4.1',
    { input: 1e6, cacheReads: 5e5 },
    2,
  ],
  ['a model without a known price as null', 'a-model-of-my-own', { input: 1e6 }, null],
])('calculates the cost of %s', (_what, model, used, dollars) => {
  const spending = createSpending(model)
  const nothing = { input: 0, output: 0, cacheReads: 0, cacheWrites: 0 }
  spending.add(nothing)
  spending.add({ ...nothing, ...used })
  const { costUsd } = spending.summary().usage
  expect(costUsd === null ? null : Math.round(costUsd * 1e6) / 1e6).toBe(dollars)
})
