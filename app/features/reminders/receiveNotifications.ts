import { appLog } from '../../base/frame/appLog'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { openInvitation } from '../../base/frame/navigation/openInvitation'
import { openNote } from '../../base/frame/navigation/openNote'
import { alarmTimeIn } from '../../base/platform/alarmPort'
import type { ArrivingNotification, NotificationData } from '../../base/platform/notificationPort'
import { notifications } from '../../base/platform/notifications'
import { openTimer } from '../../parts/recipes/timers/tellTimer'
import { invitationIn } from '../../parts/sharing/invitationIn'
import { reminderIdIn } from './reminder'

// Both last as long as the app runs: the system may tell of the same tap or reminder again after
// another library has opened.
const shownReminders = new Set<string>()
const handledTaps = new Set<string>()

/** Shows what arrives while the app is in front, and opens what is tapped. */
export function receiveNotifications(): () => void {
  notifications.onArrival(isWanted)
  return notifications.onTap(openTapped)
}

/** The phone's own reminder and the server's copy of it show once. */
async function isWanted({ data, isPushed }: ArrivingNotification): Promise<boolean> {
  const id = reminderIdIn(data)
  if (id === null) return true
  const isPlannedHere = isPushed && (await holdsReminder(id))
  if (isPlannedHere || shownReminders.has(id)) return false
  shownReminders.add(id)
  return true
}

async function holdsReminder(id: string): Promise<boolean> {
  try {
    const [planned, shown] = await Promise.all([notifications.planned(), notifications.shownIds()])
    return shown.includes(id) || planned.some((notification) => notification.id === id)
  } catch (error) {
    // Better twice than not at all.
    appLog.warn('reminders.check_copy', { cause: String(error) })
    return false
  }
}

function openTapped(id: string, data: NotificationData): void {
  // A timer that is started again keeps its id.
  const tap = `${id} ${alarmTimeIn(data)}`
  if (handledTaps.has(tap)) return
  handledTaps.add(tap)
  if (openTimer(data)) return
  const invitation = invitationIn(data)
  if (invitation) {
    openInvitation(invitation.kind, invitation.shareId)
    return
  }
  const { type, threadId } = data
  if (type === 'chat_turn_finished') {
    if (typeof threadId === 'string' && threadId.trim()) openConversation(threadId.trim())
    return
  }
  const { itemId } = data
  const noteId = typeof itemId === 'string' ? itemId.trim() : ''
  if (noteId) openNote(noteId)
}
