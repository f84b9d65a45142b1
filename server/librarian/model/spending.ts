import type { ModelUsage } from '../../ai/ai'
import { modelCostUsd } from './modelPrices'

/** What a run took of a model, as its summary says it. */
type Spent = {
  model: string
  usage: { inputTokens: number; outputTokens: number; costUsd: number | null }
}

/** Adds up what a run takes of a model. `add` goes into each question. */
export function createSpending(model: string) {
  const total: ModelUsage = { input: 0, output: 0, cacheReads: 0, cacheWrites: 0 }
  return {
    add(usage: ModelUsage): void {
      total.input += usage.input
      total.output += usage.output
      total.cacheReads += usage.cacheReads
      total.cacheWrites += usage.cacheWrites
    },

    /** For the summary of the run. */
    summary(): Spent {
      const { input: inputTokens, output: outputTokens } = total
      return { model, usage: { inputTokens, outputTokens, costUsd: modelCostUsd(model, total) } }
    },
  }
}

/** For a run that went on after the server was started anew. */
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
