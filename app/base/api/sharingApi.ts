import type { NoteId } from '@fendles/core/ids/recordId'
import {
  fromFendleInvitation,
  fromNoteInvitation,
  type Invitation,
} from '@fendles/core/sharing/invitations'
import type { SharingFailure } from '@fendles/core/sharing/sharingProblem'
import { paths } from '@fendles/core/wire/paths'
import {
  invitationsSchema,
  type LeaveNotes,
  type MemberRole,
  noteLinkAnswerSchema,
  type RestoreSharingRequest,
  restoredSharingSchema,
  type Share,
  type ShareTarget,
  sharedByMeSchema,
  shareListingSchema,
  shareSchema,
  stoppedSharingSchema,
} from '@fendles/core/wire/sharing'
import { z } from 'zod'
import { ApiError } from './ApiError'
import { request } from './request'
import { withQuery } from './withQuery'

const anything = z.unknown()

/** Unlike most changes, these can't be made offline. */
export const sharingApi = {
  shares: ({ kind, id }: ShareTarget) =>
    request(paths.sharing.shares(kind, id), shareListingSchema),

  /** `email` must be normalized by `shareEmailSchema`. */
  invite: ({ kind, id }: ShareTarget, email: string, role: MemberRole) =>
    request(paths.sharing.shares(kind, id), shareSchema, withJson('POST', { email, role })),

  setRole: ({ kind, id }: ShareTarget, share: Share, role: MemberRole) =>
    request(
      paths.sharing.share(kind, id, share.id),
      shareSchema,
      withJson('PATCH', { revision: share.revision, role }),
    ),

  /** Returns the ended share, which `restore` needs. */
  remove: ({ kind, id }: ShareTarget, share: Share) =>
    request(
      paths.sharing.share(kind, id, share.id),
      shareSchema,
      withJson('DELETE', { revision: share.revision }),
    ),

  stop: ({ kind, id }: ShareTarget, accessRevision: number) =>
    request(
      paths.sharing.stop(kind, id),
      stoppedSharingSchema,
      withJson('POST', { accessRevision }),
    ),

  /** Undoes `remove` or `stop`, which returns the `endingId`. Only allowed for as long as the app offers Undo. */
  restore: ({ kind, id }: ShareTarget, ended: readonly Share[], endingId?: string) =>
    request(
      paths.sharing.restore(kind, id),
      restoredSharingSchema,
      withJson('POST', {
        shares: ended.map(({ id, revision }) => ({ id, revision })),
        endingId,
      } satisfies RestoreSharingRequest),
    ),

  /** `notes` says what happens to the person's own notes on a fendle. */
  leave: ({ kind, id }: ShareTarget, notes?: LeaveNotes) =>
    request(paths.sharing.leave(kind, id), anything, withJson('POST', { notes })),

  byMe: () => request(paths.sharing.byMe, sharedByMeSchema),

  /** Invitations that the person hasn't answered, the newest first. */
  waiting: async ({ fendles }: { fendles: boolean }): Promise<Invitation[]> => {
    const path = withQuery(paths.sharing.invitations, { fendles })
    const found = await request(path, invitationsSchema)
    return [
      ...found.notes.map(fromNoteInvitation),
      ...found.fendles.map(fromFendleInvitation),
    ].toSorted((a, b) => Date.parse(b.createdAt) - Date.parse(a.createdAt))
  },

  accept: ({ target, shareId, revision }: Invitation) =>
    request(
      paths.sharing.acceptInvitation(target.kind, shareId),
      anything,
      withJson('POST', { revision }),
    ),

  decline: ({ target, shareId, revision }: Invitation) =>
    request(
      paths.sharing.declineInvitation(target.kind, shareId),
      anything,
      withJson('POST', { revision }),
    ),

  /** Information about a link to a note that isn't on this device. */
  link: (noteId: NoteId) => request(paths.note.link(noteId), noteLinkAnswerSchema),
}

const withJson = (method: string, body: object) => ({ method, body: JSON.stringify(body) })

const refusalSchema = z.object({ error: z.string().min(1) })

export function sharingFailureOf(error: unknown): SharingFailure {
  if (!(error instanceof ApiError)) return { kind: 'unexpected' }
  if (error.kind === 'network') return { kind: 'offline' }
  const code = refusalSchema.safeParse(error.body).data?.error ?? null
  return { kind: 'http', status: error.status, code }
}
