import { SHARING_REFUSALS, type ShareTargetKind } from '../wire/sharing'
import { SHARING_NEEDS_CONNECTION } from './sharingWording'

/** Why a sharing change failed. "offline" means that no response arrived, "unexpected" is an error in the app. */
export type SharingFailure = { kind: 'offline' | 'unexpected' } | SharingRefusal

type SharingRefusal = { kind: 'http'; status: number | null; code: string | null }

/** `doing` is the failed action, for example "put sharing back". */
export function sharingProblem(
  failure: SharingFailure,
  { doing, kind }: { doing: string; kind: ShareTargetKind },
): string {
  if (failure.kind === 'offline') return SHARING_NEEDS_CONNECTION
  const refusal = failure.kind === 'http' && refusalWording(failure, kind)
  return refusal || `Couldn’t ${doing}. Try again.`
}

function refusalWording({ status, code }: SharingRefusal, kind: ShareTargetKind): string | null {
  const reason = code ?? (status === 404 ? SHARING_REFUSALS.notFound : null)
  switch (reason) {
    case SHARING_REFUSALS.notShareable:
      return `This ${kind} cannot be shared.`
    case SHARING_REFUSALS.selfInvitation:
      return `This ${kind} already belongs to you.`
    case SHARING_REFUSALS.notFound:
      return `You no longer have access to this ${kind}, or it has been deleted.`
    case SHARING_REFUSALS.changed:
      return 'Somebody changed this in the meantime. Check it and try again.'
    case SHARING_REFUSALS.tooLate:
      return 'It’s too late to undo that. Invite them again instead.'
    case SHARING_REFUSALS.full:
      return `You can’t share this ${kind} with any more people.`
    default:
      return null
  }
}

export function invitationProblem(failure: SharingFailure, answer: 'accept' | 'decline'): string {
  if (failure.kind === 'http' && failure.status === 404)
    return 'This invitation is no longer valid.'
  return sharingProblem(failure, { doing: `${answer} this invitation`, kind: 'note' })
}
