import { expect, test } from 'vitest'
import { createSpending } from './spending'

test.each([
  ['openai/gpt-4.1-mini-2026-04-14', { input: 1e6, output: 1e6 }, 2],
  ['anthropic/claude-sonnet-5.5', { input: 1e6, cacheReads: 2e5 }, 1.62],
  ['anthropic/claude-sonnet-5.5', { input: 0, cacheWrites: 1e6 }, 2.5],
  ['openai/gpt-4.1', { input: 1e6, cacheReads: 5e5 }, 2],
  ['a-model-of-my-own', { input: 1e6 }, null],
])('the cost in dollars of %s with %o is %s', (model, used, dollars) => {
  const spending = createSpending(model)
  const nothing = { input: 0, output: 0, cacheReads: 0, cacheWrites: 0 }
  spending.add(nothing)
  spending.add({ ...nothing, ...used })
  const { costUsd } = spending.summary().usage
  expect(costUsd === null ? null : Math.round(costUsd * 1e6) / 1e6).toBe(dollars)
})
