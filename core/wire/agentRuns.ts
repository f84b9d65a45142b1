import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { failedActSchema } from './librarian'

/** What kinds of runs there are, by what the person asked for. */
export const RUN_KINDS = {
  /** Goes through the library, by night or when asked. */
  pass: 'caretaker',
  /** Plans new fendles for the whole library. */
  rebuild: 'rebuild',
  apply: 'change_set_apply',
  undo: 'change_set_undo',
} as const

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
  /** When it last told how far it is. */
  heartbeatAt: text,
  /** Acts that it couldn't do or take back, and why. */
  failures: z.array(failedActSchema).optional().catch(undefined),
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

/** What starting one answers. */
export const startedRunSchema = z.object({ runId: idSchema })
