import type { Invitation } from '@fendles/core/sharing/invitations'
import { openPage } from './openPage'

const PATHS = { note: '/invitation/[shareId]', fendle: '/fendle-invitation/[shareId]' } as const

/** Goes to what somebody wants to share, to accept or decline it. */
export function openInvitation(
  kind: Invitation['target']['kind'],
  shareId: Invitation['shareId'],
): void {
  openPage({ pathname: PATHS[kind], params: { shareId } })
}
