import { z } from 'zod'

const text = z.string().min(1).nullable().catch(null)
const whole = z
  .number()
  .transform((n) => Math.max(0, Math.floor(n)))
  .catch(0)
const none = { proposed: 0, applied: 0 }
const counts = z.object({ proposed: whole, applied: whole }).catch(none)

/** A summary may come from a newer server: only without its first line does it say nothing. */
const runDigestSchema = z.object({
  /** One line for the person: what was done, and what waits for them. */
  digest: z.string().min(1),
  counts: z
    .object({
      descriptions: counts,
      refiles: counts,
      merges: counts,
      deletes: counts,
      newFendles: counts,
    })
    .catch({ descriptions: none, refiles: none, merges: none, deletes: none, newFendles: none }),
  /** What it proposes. */
  changeSetId: text,
  /** What it did by itself. */
  appliedChangeSetId: text,
  /** So much it tried by itself, and has to ask for after all. */
  autoFailed: whole,
  foundNothing: z.boolean().catch(false),
  /** Why it stopped before it had looked at everything. */
  truncated: z.enum(['output_tokens', 'tool_steps', 'spend']).nullable().catch(null),
  /** What it had no answer for, and left alone. */
  skipped: z.array(z.string().nullable().catch(null)).catch([]),
})

/** What a pass or a rebuild came to, as its run keeps it once it has ended. */
export type RunDigest = z.infer<typeof runDigestSchema>

/** Null where a run ended without one. */
export function readRunDigest(summary: unknown): RunDigest | null {
  return runDigestSchema.safeParse(summary).data ?? null
}

export function totalApplied({ counts }: Pick<RunDigest, 'counts'>): number {
  return Object.values(counts).reduce((sum, { applied }) => sum + applied, 0)
}
