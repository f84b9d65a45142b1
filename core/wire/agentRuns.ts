import { z } from 'zod'

const text = z.string().nullable().optional().catch(undefined)
const number = z.number().nullable().optional().catch(undefined)

/** Each kind of run reports what it did in keys of its own; a bad one never hides the run. */
const runSummarySchema = z.looseObject({
  organize: text,
  merges: number,
  deletes: number,
  proposed: number,
  foundNothing: z.boolean().nullable().optional().catch(undefined),
  failed: z.array(z.string()).nullable().optional().catch(undefined),
  changeSetId: text,
  applied: number,
  phase: text,
  fendlesDone: number,
  fendlesPlanned: number,
  total: number,
  undone: number,
  changeSetSource: text,
})

/** One run of the Librarian. */
export const agentRunSchema = z.object({
  id: z.string(),
  kind: z.string(),
  trigger: z.string(),
  status: z.string(),
  summary: runSummarySchema.nullable().optional(),
  startedAt: z.string(),
  finishedAt: z.string().nullable().optional(),
})

export type AgentRun = z.infer<typeof agentRunSchema>

export const agentRunsResponseSchema = z.object({ runs: z.array(agentRunSchema) })
