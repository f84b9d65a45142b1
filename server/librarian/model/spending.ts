import type { ModelUsage } from '../../ai/ai'
import { modelCostUsd } from './modelPrices'

/** Stored in the summary of a run. */
type Spent = {
  model: string
  usage: { inputTokens: number; outputTokens: number; costUsd: number | null }
}

/** Pass `add` to each request to the language model. */
export function createSpending(model: string) {
  const total: ModelUsage = { input: 0, output: 0, cacheReads: 0, cacheWrites: 0 }
  return {
    add(usage: ModelUsage): void {
      total.input += usage.input
      total.output += usage.output
      total.cacheReads += usage.cacheReads
      total.cacheWrites += usage.cacheWrites
    },

    summary(): Spent {
      const { input: inputTokens, output: outputTokens } = total
      return { model, usage: { inputTokens, outputTokens, costUsd: modelCostUsd(model, total) } }
    },
  }
}

/** Adds what earlier attempts of the same run have used. */
export function addSpent({ usage: before }: Partial<Spent>, { model, usage }: Spent): Spent {
  if (!before) return { model, usage }
  const [earlier, later] = [before.costUsd, usage.costUsd]
  return {
    model,
    usage: {
      inputTokens: before.inputTokens + usage.inputTokens,
      outputTokens: before.outputTokens + usage.outputTokens,
      costUsd: earlier === null || later === null ? null : earlier + later,
    },
  }
}
