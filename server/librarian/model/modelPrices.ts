import type { ModelUsage } from '../../ai/ai'

/** In US dollars per million tokens. Cache reads and writes cost as much as other input if not given. */
type Rates = { input: number; output: number; cacheReads?: number; cacheWrites?: number }

/**
 * Keys are prefixes of model names: "openai/gpt-4.1-mini" also stands for
 * "openai/gpt-4.1-mini-2026-04-14".
 */
const MODEL_PRICE_TABLE: Readonly<Record<string, Rates>> = {
  'openai/gpt-5.6-luna': { input: 0.2, output: 1.2 },
  'openai/gpt-5.6-luna-pro': { input: 0.2, output: 1.2 },
  'anthropic/claude-sonnet-5': { input: 3, output: 15, cacheReads: 0.3, cacheWrites: 3.75 },
  'anthropic/claude-sonnet-5.5': { input: 2, output: 10, cacheReads: 0.1, cacheWrites: 2.5 },
  'anthropic/claude-haiku-5.5': { input: 0.1, output: 0.5, cacheReads: 0.01, cacheWrites: 0.125 },
  'anthropic/claude-haiku-4-5': { input: 1, output: 5, cacheReads: 0.1, cacheWrites: 1.25 },
  'anthropic/claude-opus-4-8': { input: 5, output: 25, cacheReads: 0.5, cacheWrites: 6.25 },
  'anthropic/claude-opus-4-1': { input: 15, output: 75, cacheReads: 1.5, cacheWrites: 18.75 },
  'openai/gpt-4.1': { input: 2, output: 8 },
  'openai/gpt-4.1-mini': { input: 0.4, output: 1.6 },
  'google/gemini-2.5-flash': { input: 0.3, output: 2.5, cacheReads: 0.03, cacheWrites: 0.0833 },
  'google/gemini-2.5-flash-lite': {
    input: 0.1,
    output: 0.4,
    cacheReads: 0.01,
    cacheWrites: 0.0833,
  },
  'google/gemini-3.5-flash': { input: 1.5, output: 9, cacheReads: 0.15, cacheWrites: 0.0833 },
  'google/gemini-3.7-flash': { input: 0.75, output: 3.75, cacheReads: 0.075, cacheWrites: 0.0417 },
  'google/gemini-3.8-flash': { input: 0.75, output: 3.75, cacheReads: 0.075, cacheWrites: 0.0417 },
  'google/gemini-decision-1': { input: 0.1, output: 0 },
  'openai/gpt-5-nano': { input: 0.05, output: 0.4, cacheReads: 0.005 },
}

/** Null if the model's price is unknown. */
export function modelCostUsd(model: string, usage: ModelUsage): number | null {
  const rates = ratesForModel(model)
  if (!rates) return null
  const { input, output, cacheReads, cacheWrites } = usage
  const cost =
    Math.max(0, input - cacheReads - cacheWrites) * rates.input +
    output * rates.output +
    cacheReads * (rates.cacheReads ?? rates.input) +
    cacheWrites * (rates.cacheWrites ?? rates.input)
  return cost / 1e6
}

function ratesForModel(model: string): Rates | undefined {
  const fitting = Object.keys(MODEL_PRICE_TABLE).filter((name) => model.startsWith(name))
  const [closest = ''] = fitting.sort((a, b) => b.length - a.length)
  return MODEL_PRICE_TABLE[closest]
}
