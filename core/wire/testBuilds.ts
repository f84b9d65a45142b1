import { z } from 'zod'

/** Preview builds with changes that aren't released yet, for testers. */
export const testBuildsResponseSchema = z.array(
  z.object({
    number: z.int(),
    title: z.string(),
    author: z.string(),
    updatedAt: z.string(),
    /** Whether the installed app can load this build. */
    compatible: z.boolean(),
  }),
)

export type TestBuild = z.infer<typeof testBuildsResponseSchema>[number]
