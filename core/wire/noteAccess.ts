import { z } from 'zod'
import { accountIdSchema, noteIdSchema } from '../ids/recordId'

export const sharingRoleSchema = z.enum(['owner', 'editor', 'reader'])

export const noteAccessSummarySchema = z.object({
  noteId: noteIdSchema,
  ownerId: accountIdSchema,
  role: sharingRoleSchema,
  /**
   * Increases when this person's access changes. For the owner, it increases when a share of the
   * note changes, but not when a share of one of its fendles does.
   */
  accessRevision: z.int().nonnegative(),
  grantIds: z.array(z.string()).optional(),
  capabilities: z.object({
    editText: z.boolean(),
    manageMembers: z.boolean(),
    invite: z.boolean(),
    leave: z.boolean(),
    readSource: z.boolean(),
  }),
  paused: z.boolean().optional(),
})

export type NoteAccessSummary = z.infer<typeof noteAccessSummarySchema>

/** For the person's own note, "denied" means that the server doesn't have it yet. */
export const noteAccessAnswerSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('ok'), access: noteAccessSummarySchema }),
  z.object({ kind: z.literal('denied') }),
])

export type NoteAccessAnswer = z.infer<typeof noteAccessAnswerSchema>
