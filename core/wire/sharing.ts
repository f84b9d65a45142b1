import { z } from 'zod'
import { accountIdSchema, fendleIdSchema, idSchema, noteIdSchema } from '../ids/recordId'
import { EMAIL_ADDRESS_MAX_LENGTH } from '../limits/limits'
import { noteAccessSummarySchema, sharingRoleSchema } from './noteAccess'
import { timestampSchema } from './timestamp'

export const shareTargetSchema = z.discriminatedUnion('kind', [
  z.object({ kind: z.literal('note'), id: noteIdSchema }),
  z.object({ kind: z.literal('fendle'), id: fendleIdSchema }),
])

export type ShareTarget = z.infer<typeof shareTargetSchema>
export type ShareTargetKind = ShareTarget['kind']

export type SharingRole = z.infer<typeof sharingRoleSchema>

const memberRoleSchema = sharingRoleSchema.exclude(['owner'])

export type MemberRole = z.infer<typeof memberRoleSchema>

const personLookSchema = z.object({
  name: z.string().nullable(),
  /** Always null, because people can't have pictures. Older versions of the app expect it. */
  pictureUrl: z.string().nullable(),
})

/** Trims the address and makes it lower case, because that is how the server compares addresses. */
export const shareEmailSchema = z
  .string()
  .trim()
  .toLowerCase()
  .pipe(z.email().max(EMAIL_ADDRESS_MAX_LENGTH))

/** One person's access to a note or fendle. It is an invitation until they accept. */
export const shareSchema = z.object({
  id: idSchema,
  /** Increases with every change. Requests name the revision they are based on. */
  revision: z.int().nonnegative(),
  state: z.enum(['active', 'invited', 'declined', 'left', 'removed']),
  role: memberRoleSchema,
  invitedEmail: z.string().nullable(),
  acceptedUserId: accountIdSchema.nullable(),
  /** Null until somebody accepts, so that an invitation doesn't reveal who has an account. */
  person: personLookSchema.nullable(),
})

export type Share = z.infer<typeof shareSchema>

const fendleContentsSchema = z.object({
  noteCount: z.int().nonnegative(),
  subFendleCount: z.int().nonnegative(),
})

export type FendleContents = z.infer<typeof fendleContentsSchema>

export const shareListingSchema = z.object({
  /** The access of the person who asked. */
  access: noteAccessSummarySchema.omit({ noteId: true, paused: true }),
  /** Empty for members, because only the owner may see email addresses and open invitations. */
  shares: z.array(shareSchema),
  /** Null for a note. */
  contents: fendleContentsSchema.nullable(),
})

export type ShareListing = z.infer<typeof shareListingSchema>

export const inviteRequestSchema = z.object({ email: shareEmailSchema, role: memberRoleSchema })

export const changeShareRequestSchema = z.object({
  revision: z.int().nonnegative(),
  role: memberRoleSchema,
})

/** Ends a share, or answers an invitation. */
export const shareRevisionRequestSchema = z.object({ revision: z.int().nonnegative() })

export const stopSharingRequestSchema = z.object({ accessRevision: z.int().nonnegative() })

export const stoppedSharingSchema = z.object({
  removed: z.array(shareSchema),
  /** Undo sends this id back, so that the members' notes return to the fendle too. */
  endingId: idSchema.optional(),
})

export type StoppedSharing = z.infer<typeof stoppedSharingSchema>

/** For one note or fendle. */
export const SHARES_MAX = 100

/** Gives members access again after they were removed or sharing was stopped. Only accepted while Undo is offered. */
export const restoreSharingRequestSchema = z.object({
  /** Empty if everybody had left before sharing was stopped. Then only their notes return. */
  shares: z.array(z.object({ id: idSchema, revision: z.int().nonnegative() })).max(SHARES_MAX),
  endingId: idSchema.optional(),
})

export type RestoreSharingRequest = z.infer<typeof restoreSharingRequestSchema>

/** What happened to the members' notes when a fendle's sharing was restored. */
const restoredNotesSchema = z.object({
  restored: z.int().nonnegative(),
  /** Notes that are back, although their writers' access had ended before sharing was stopped. */
  kept: z.int().nonnegative(),
  deleted: z.int().nonnegative(),
  /** Notes that stay in their writers' libraries, because the writers didn't get access again. */
  writerNotBack: z.int().nonnegative(),
  fendleGone: z.int().nonnegative(),
})

export type RestoredNotes = z.infer<typeof restoredNotesSchema>

export const restoredSharingSchema = z.object({
  /** Only set for fendles. */
  notes: restoredNotesSchema.optional(),
})

/** When a member leaves a fendle, their notes stay on it ("keep") or are taken off ("take"). */
const leaveNotesSchema = z.enum(['keep', 'take'])

export type LeaveNotes = z.infer<typeof leaveNotesSchema>

/** If `notes` is missing, the person's notes stay on the fendle. */
export const leaveRequestSchema = z.object({ notes: leaveNotesSchema.optional() })

const invitationShareSchema = shareSchema
  .pick({ id: true, revision: true, role: true })
  .extend({ createdAt: timestampSchema })

const invitationOwnerSchema = z.object({
  id: accountIdSchema,
  /** The full address, so that the invited person can recognize the sender. */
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

/** Newest first. Invitations to fendles are only sent to builds that ask for them with `fendles=1`. */
export const invitationsSchema = z.object({
  notes: z.array(noteInvitationSchema),
  fendles: z.array(fendleInvitationSchema),
})

/** The response for a link to a note that isn't on this device. It never reveals a title or name. */
export const noteLinkAnswerSchema = z.discriminatedUnion('state', [
  z.object({ state: z.literal('open') }),
  z.object({ state: z.literal('invited'), shareId: idSchema }),
  z.object({ state: z.literal('ended') }),
  /** The note is shared, but not with this person. */
  z.object({ state: z.literal('specific_people') }),
  z.object({ state: z.literal('not_found') }),
])

export type NoteLinkAnswer = z.infer<typeof noteLinkAnswerSchema>

/**
 * The person's notes and fendles that have shares of their own. Excludes notes that are only visible through a shared
 * fendle.
 */
export const sharedByMeSchema = z.object({
  notes: z.array(
    z.object({ id: noteIdSchema, title: z.string().nullable(), shares: z.array(shareSchema) }),
  ),
  fendles: z.array(
    z.object({ id: fendleIdSchema, name: z.string().nullable(), shares: z.array(shareSchema) }),
  ),
})

export type SharedByMe = z.infer<typeof sharedByMeSchema>

export const SHARING_REFUSALS = {
  /** Also sent if the person has no access, so that nobody can find out what exists. */
  notFound: 'not_found',
  /** The Inbox can't be shared. */
  notShareable: 'not_shareable',
  selfInvitation: 'self_invitation',
  /** Sent with status 409, like the two below. */
  changed: 'share_changed',
  /** Undo is no longer possible. */
  tooLate: 'too_late',
  full: 'too_many_people',
} as const

const shareEndSchema = z.enum(['left', 'removed', 'stopped', 'deleted'])

export type ShareEnd = z.infer<typeof shareEndSchema>
