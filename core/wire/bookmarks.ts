// Nothing uses this yet.

import { z } from 'zod'
import { fendleIdSchema, noteIdSchema } from '../ids/recordId'
import { FENDLE_NOT_FOUND_CODE, FENDLES_CHANGED_CODE } from './refusals'

const revision = z.int().nonnegative()

export const fendlesFolderBookmarkSchema = z.object({
  noteId: noteIdSchema,
  title: z.string(),
  url: z.string(),
  key: z.string(),
})

/** A fendle shown as a folder of bookmarks. */
export const fendlesFolderFendleSchema = z.object({
  fendleId: fendleIdSchema,
  name: z.string(),
  bookmarks: z.array(fendlesFolderBookmarkSchema),
  get folders() {
    return z.array(fendlesFolderFendleSchema)
  },
})

export const bookmarksFolderResponseSchema = z.object({
  changed: z.boolean(),
  version: z.string(),
  folders: z.array(fendlesFolderFendleSchema).optional(),
})

export const bookmarkMoveRequestSchema = z
  .object({
    noteId: noteIdSchema,
    fromFendleId: fendleIdSchema,
    toFendleId: fendleIdSchema,
    /** The note's fendles as the sender last saw them. */
    expectedFendleIds: z.array(fendleIdSchema).min(1).max(500),
    expectedMembershipRevision: revision.optional(),
  })
  .refine(({ fromFendleId, toFendleId }) => fromFendleId !== toFendleId, {
    path: ['toFendleId'],
    message: 'fromFendleId and toFendleId are the same fendle',
  })
  .refine(({ fromFendleId, expectedFendleIds }) => expectedFendleIds.includes(fromFendleId), {
    path: ['expectedFendleIds'],
    message: 'expectedFendleIds does not include fromFendleId',
  })

export const bookmarkMoveResponseSchema = z.object({
  ok: z.literal(true),
  fendleIds: z.array(fendleIdSchema),
  membershipRevision: revision.nullable(),
})

export const bookmarkMoveRefusalSchema = z.object({
  error: z.enum([FENDLES_CHANGED_CODE, FENDLE_NOT_FOUND_CODE]),
  message: z.string(),
  currentFendleIds: z.array(fendleIdSchema),
  membershipRevision: revision.nullable(),
})
