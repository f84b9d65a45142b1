import { z } from 'zod'

/** The builds of changes that aren't in the app yet, for the people who try them. */
export const testBuildsResponseSchema = z.array(
  z.object({
    number: z.int(),
    title: z.string(),
    author: z.string(),
    updatedAt: z.string(),
    /** Whether it runs in the installed app. */
    compatible: z.boolean(),
  }),
)

export type TestBuild = z.infer<typeof testBuildsResponseSchema>[number]
