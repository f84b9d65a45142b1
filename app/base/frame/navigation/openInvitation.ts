import type { Invitation } from '@fendles/core/sharing/invitations'
import { openPage } from './openPage'

const PATHS = { note: '/invitation/[shareId]', fendle: '/fendle-invitation/[shareId]' } as const

export function openInvitation(
  kind: Invitation['target']['kind'],
  shareId: Invitation['shareId'],
): void {
  openPage({ pathname: PATHS[kind], params: { shareId } })
}
