import { z } from 'zod'

const text = z.string().min(1).nullable().catch(null)
const whole = z
  .number()
  .transform((n) => Math.max(0, Math.floor(n)))
  .catch(0)
const none = { proposed: 0, applied: 0 }
const counts = z.object({ proposed: whole, applied: whole }).catch(none)

/** Lenient, because the summary may come from a newer server. Only `digest` is required. */
const runDigestSchema = z.object({
  /** A short text for the person about what the run did. */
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
  /** The changes that the run proposes. */
  changeSetId: text,
  appliedChangeSetId: text,
  /** How many changes failed when the run tried to make them. It proposes them instead. */
  autoFailed: whole,
  foundNothing: z.boolean().catch(false),
  /** The limit that ended the run early. */
  truncated: z.enum(['output_tokens', 'tool_steps', 'spend']).nullable().catch(null),
  /** Questions that the language model didn't answer. */
  skipped: z.array(z.string().nullable().catch(null)).catch([]),
})

/** The result of a Librarian run, stored in the run's record at the end. */
export type RunDigest = z.infer<typeof runDigestSchema>

/** Null if a run has no result, for example because it is still going on. */
export function readRunDigest(summary: unknown): RunDigest | null {
  return runDigestSchema.safeParse(summary).data ?? null
}

export function totalApplied({ counts }: Pick<RunDigest, 'counts'>): number {
  return Object.values(counts).reduce((sum, { applied }) => sum + applied, 0)
}
