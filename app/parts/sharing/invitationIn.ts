import type { ShareTargetKind } from '@fendles/core/wire/sharing'
import type { NotificationData } from '../../base/platform/notifications/notificationPort'

const KINDS = new Map<unknown, ShareTargetKind>([
  ['share_invitation', 'note'],
  ['fendle_share_invitation', 'fendle'],
])

export function invitationIn({ type, shareId }: NotificationData) {
  const kind = KINDS.get(type)
  const id = typeof shareId === 'string' ? shareId.trim() : ''
  return kind && id ? { kind, shareId: id } : null
}
