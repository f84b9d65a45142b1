import { z } from 'zod'
import { accountIdSchema, fendleIdSchema, idSchema, noteIdSchema } from '../ids/recordId'
import { noteAccessSummarySchema, sharingRoleSchema } from './noteAccess'
import { timestampSchema } from './timestamp'

/** What people share. Addresses name it by both fields. */
export const shareTargetSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('note'), id: noteIdSchema }),
  z.object({ kind: z.literal('fendle'), id: fendleIdSchema }),
])

export type ShareTarget = z.infer<typeof shareTargetSchema>
export type ShareTargetKind = ShareTarget['kind']

export type SharingRole = z.infer<typeof sharingRoleSchema>

/** What one can be invited as. */
const sharedRoleSchema = sharingRoleSchema.exclude(['owner'])

export type SharedRole = z.infer<typeof sharedRoleSchema>

const personLookSchema = z.object({
  name: z.string().nullable(),
  pictureUrl: z.string().nullable(),
})

/** Somebody who sees a note or a fendle. */
const sharingPersonSchema = personLookSchema.extend({
  userId: accountIdSchema,
  role: sharingRoleSchema,
})

export type SharingPerson = z.infer<typeof sharingPersonSchema>

/** The longest address that mail servers take. */
const ADDRESS_MAX_LENGTH = 254

/** Gives the address back as the server compares it. */
export const shareEmailSchema = z
  .string()
  .trim()
  .toLowerCase()
  .pipe(z.email().max(ADDRESS_MAX_LENGTH))

/** One invitation, and what became of it. */
export const shareSchema = z.object({
  id: idSchema,
  /** Rises with every change. A change names the one that it was made over. */
  revision: z.int().nonnegative(),
  state: z.enum(['active', 'invited', 'declined', 'left', 'removed']),
  role: sharedRoleSchema,
  invitedEmail: z.string().nullable(),
  /** Who said yes. */
  acceptedUserId: accountIdSchema.nullable(),
  /** Null as long as nobody has said yes: who has an account is nobody's business. */
  person: personLookSchema.nullable(),
})

export type Share = z.infer<typeof shareSchema>

/** What sharing a fendle shares, with all that lies inside it. */
const fendleContentsSchema = z.object({
  noteCount: z.int().nonnegative(),
  subFendleCount: z.int().nonnegative(),
})

export type FendleContents = z.infer<typeof fendleContentsSchema>

export const shareListingSchema = z.object({
  /** Of whoever asks. */
  access: noteAccessSummarySchema.omit({ noteId: true, paused: true }),
  /** Empty for everybody but the owner, as addresses and open invitations are in it. */
  shares: z.array(shareSchema),
  /** Null for a note. */
  contents: fendleContentsSchema.nullable(),
})

export type ShareListing = z.infer<typeof shareListingSchema>

export const inviteRequestSchema = z.object({ email: shareEmailSchema, role: sharedRoleSchema })

export const changeShareRequestSchema = z.object({
  revision: z.int().nonnegative(),
  role: sharedRoleSchema,
})

/** Ends a share, or answers an invitation. */
export const shareRevisionRequestSchema = z.object({ revision: z.int().nonnegative() })

export const stopSharingRequestSchema = z.object({ accessRevision: z.int().nonnegative() })

export const stoppedSharingSchema = z.object({
  removed: z.array(shareSchema),
  /** Names the stop of a fendle's sharing, so that its notes can come back with the people. */
  endingId: idSchema.optional(),
})

export type StoppedSharing = z.infer<typeof stoppedSharingSchema>

/** As many people as one note or fendle can be shared with. */
export const SHARES_MAX = 100

/** Works within the undo window only. */
export const restoreSharingRequestSchema = z.object({
  shares: z
    .array(z.object({ id: idSchema, revision: z.int().nonnegative() }))
    .min(1)
    .max(SHARES_MAX),
  endingId: idSchema.optional(),
})

export type RestoreSharingRequest = z.infer<typeof restoreSharingRequestSchema>

/** What became of the members' notes when the sharing of their fendle came back. */
const notesPutBackSchema = z.object({
  restored: z.int().nonnegative(),
  /** Of people who had left before, without their notes. */
  kept: z.int().nonnegative(),
  deleted: z.int().nonnegative(),
  writerNotBack: z.int().nonnegative(),
  fendleGone: z.int().nonnegative(),
})

export type NotesPutBack = z.infer<typeof notesPutBackSchema>

export const restoredSharingSchema = z.object({
  /** After the stop of a fendle's sharing. */
  notes: notesPutBackSchema.optional(),
})

/** What becomes of one's own notes on the fendle that one leaves. */
const leaveNotesSchema = z.enum(['keep', 'take'])

export type LeaveNotes = z.infer<typeof leaveNotesSchema>

/** Without `notes`, they stay. */
export const leaveRequestSchema = z.object({ notes: leaveNotesSchema.optional() })

const invitationShareSchema = shareSchema
  .pick({ id: true, revision: true, role: true })
  .extend({ createdAt: timestampSchema })

const invitationOwnerSchema = z.object({
  id: accountIdSchema,
  /** Whole, as whoever is invited decides by it whether they know the sender. */
  email: z.string(),
  person: personLookSchema,
})

const noteInvitationSchema = z.object({
  share: invitationShareSchema,
  note: z.object({ id: noteIdSchema, title: z.string().nullable() }),
  owner: invitationOwnerSchema,
})

export type NoteInvitation = z.infer<typeof noteInvitationSchema>

const fendleInvitationSchema = z.object({
  share: invitationShareSchema,
  fendle: z.object({ id: fendleIdSchema, name: z.string().nullable() }),
  owner: invitationOwnerSchema,
})

export type FendleInvitation = z.infer<typeof fendleInvitationSchema>

/** The newest first. Those to fendles only for a build that asks for them, with `fendles=1`. */
export const invitationsSchema = z.object({
  notes: z.array(noteInvitationSchema),
  fendles: z.array(fendleInvitationSchema),
})

/** About a link to a note that isn't on the device of whoever opened it. Tells no title and no name. */
export const noteLinkAnswerSchema = z.discriminatedUnion('state', [
  z.object({ state: z.literal('open') }),
  z.object({ state: z.literal('invited'), shareId: idSchema }),
  z.object({ state: z.literal('ended') }),
  /** It's there, for others. */
  z.object({ state: z.literal('specific_people') }),
  z.object({ state: z.literal('not_found') }),
])

export type NoteLinkAnswer = z.infer<typeof noteLinkAnswerSchema>

/** The person's own notes and fendles, as far as each is shared itself. */
export const sharedByMeSchema = z.object({
  notes: z.array(
    z.object({ id: noteIdSchema, title: z.string().nullable(), shares: z.array(shareSchema) }),
  ),
  fendles: z.array(
    z.object({ id: fendleIdSchema, name: z.string().nullable(), shares: z.array(shareSchema) }),
  ),
})

export type SharedByMe = z.infer<typeof sharedByMeSchema>

/** Why the server refused a change of sharing, in the answer's `error` and `code`. */
export const SHARING_REFUSALS = {
  /** Also for what isn't the asker's, so that nobody learns what is there. */
  notFound: 'not_found',
  /** The Inbox. */
  notShareable: 'not_shareable',
  selfInvitation: 'self_invitation',
  /** With 409: somebody changed it since the asker read it. */
  changed: 'share_changed',
  /** With 409: the time to undo is over. */
  tooLate: 'too_late',
  /** With 409: it has as many people as it can have. */
  full: 'too_many_people',
} as const

/** How one lost a note or a fendle. */
const shareEndSchema = z.enum(['left', 'removed', 'stopped', 'deleted'])

export type ShareEnd = z.infer<typeof shareEndSchema>
