import { z } from 'zod'

const text = z.string().min(1)

const captionPieceSchema = z
  .object({
    text: z.string(),
    startSeconds: z.number().nonnegative(),
    endSeconds: z.number().positive(),
    origin: z.enum(['platform_captions', 'speech_to_text']),
  })
  .refine(({ startSeconds, endSeconds }) => startSeconds < endSeconds)

/** The part of a video that shows one step of a recipe. */
export const stepClipSchema = z
  .object({
    status: z.literal('ready'),
    noteId: text,
    recipeId: text,
    revisionId: text,
    stepId: text,
    sessionId: z.string().nullable(),
    mediaId: text,
    version: text,
    durationSeconds: z.number().positive(),
    byteSize: z.int().positive().nullable(),
    mime: text.nullable(),
    url: z.url(),
    headers: z.object({ 'If-Match': text }),
    browserPath: z.string().nullable(),
    startSeconds: z.number().nonnegative(),
    endSeconds: z.number().positive(),
    /** Who confirmed that the clip shows this step. */
    verification: z.enum(['source', 'person']),
    evidence: z.string(),
    captions: z.array(captionPieceSchema),
  })
  .refine(({ startSeconds, endSeconds }) => startSeconds < endSeconds)
  .refine(({ endSeconds, durationSeconds }) => endSeconds <= durationSeconds)
  // `If-Match` must ask for this version of the video. In another version, the range from
  // `startSeconds` to `endSeconds` could show something else.
  .refine(({ headers, version }) => headers['If-Match'] === version)
  .refine(({ captions, durationSeconds }) =>
    captions.every((piece) => piece.endSeconds <= durationSeconds),
  )

export type StepClip = z.infer<typeof stepClipSchema>

/** "offline" is set by the phone if there was no response. */
export type StepClipAnswer =
  | StepClip
  | { status: 'not_found' | 'recipe_changed' | 'range_changed' | 'media_unavailable' | 'offline' }

export function readNoStepClip(body: unknown): Exclude<StepClipAnswer, StepClip> {
  return noStepClipSchema.safeParse(body).data ?? { status: 'media_unavailable' }
}

const noStepClipSchema = z
  .object({ status: z.enum(['not_found', 'no_verified_range', 'recipe_changed', 'range_changed']) })
  .transform(({ status }) => ({
    status: status === 'no_verified_range' ? ('not_found' as const) : status,
  }))
