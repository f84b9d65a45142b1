import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { failedActSchema } from './librarian'

/** The kinds of runs, with the names under which they are stored and sent. */
export const RUN_KINDS = {
  /** Goes through the library at night, or when asked. */
  pass: 'caretaker',
  /** Plans a new set of fendles for the whole library. */
  rebuild: 'rebuild',
  apply: 'change_set_apply',
  undo: 'change_set_undo',
} as const

const text = z.string().nullable().optional().catch(undefined)
const number = z.number().nullable().optional().catch(undefined)

/** Which keys are set depends on the kind of run. Invalid values are ignored, so the run is still shown. */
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
  /** When the run last reported progress. */
  heartbeatAt: text,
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

export const startedRunSchema = z.object({ runId: idSchema })
