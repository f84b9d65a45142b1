import { appLog } from '../../base/frame/appLog'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { openInvitation } from '../../base/frame/navigation/openInvitation'
import { openNote } from '../../base/frame/navigation/openNote'
import { alarmTimeIn } from '../../base/platform/notifications/alarmPort'
import type {
  ArrivingNotification,
  NotificationData,
} from '../../base/platform/notifications/notificationPort'
import { notifications } from '../../base/platform/notifications/notifications'
import { openTimer } from '../../parts/recipes/timers/showTimerMessage'
import { invitationIn } from '../../parts/sharing/invitationIn'
import { reminderIdIn } from './reminder'

// Both sets are kept while the app runs, because the system may report the same tap or reminder again after another
// library has been opened.
const shownReminders = new Set<string>()
const handledTaps = new Set<string>()

/** Decides which notifications are shown while the app is open, and opens what the person taps. */
export function receiveNotifications(): () => void {
  notifications.onArrival(isWanted)
  return notifications.onTap(openTapped)
}

/** If the phone has scheduled a reminder itself, the server's copy isn't shown too. */
async function isWanted({ data, isPushed }: ArrivingNotification): Promise<boolean> {
  const id = reminderIdIn(data)
  if (id === null) return true
  const isPlannedHere = isPushed && (await hasOwnReminder(id))
  if (isPlannedHere || shownReminders.has(id)) return false
  shownReminders.add(id)
  return true
}

async function hasOwnReminder(id: string): Promise<boolean> {
  try {
    const [planned, shown] = await Promise.all([notifications.planned(), notifications.shownIds()])
    return shown.includes(id) || planned.some((notification) => notification.id === id)
  } catch (error) {
    // If this can't be checked, showing the reminder twice is better than not at all.
    appLog.warn('reminders.check_copy', { cause: String(error) })
    return false
  }
}

function openTapped(id: string, data: NotificationData): void {
  // Include the alarm time, because a restarted timer keeps its id.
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
