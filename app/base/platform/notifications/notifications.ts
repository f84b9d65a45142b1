import * as Notifications from 'expo-notifications'
import { Platform } from 'react-native'
import { alarmTimeIn } from './alarmPort'
import type { NotificationPermission, NotificationPort, NotificationTime } from './notificationPort'

const CHANNEL = 'reminders'

export const notifications: NotificationPort = {
  permission: async () => answerOf(await Notifications.getPermissionsAsync()),
  async askPermission() {
    // Android only asks for permission if the app already has a notification channel.
    await openChannel()
    return answerOf(await Notifications.requestPermissionsAsync())
  },

  pushToken: async () => (await Notifications.getExpoPushTokenAsync()).data,

  async planned() {
    const requests = await Notifications.getAllScheduledNotificationsAsync()
    return requests.map(({ identifier, content }) => ({
      id: identifier,
      title: content.title ?? '',
      body: content.body ?? '',
      data: content.data ?? {},
    }))
  },
  async plan({ id, title, body, data }, time) {
    await openChannel()
    await Notifications.scheduleNotificationAsync({
      identifier: id,
      content: { title, body, data, sound: 'default' },
      trigger: triggerAt(time),
    })
  },
  cancel: (id) => Notifications.cancelScheduledNotificationAsync(id),
  async shownIds() {
    const shown = await Notifications.getPresentedNotificationsAsync()
    return shown.map(({ request }) => request.identifier)
  },
  async removeAll() {
    for (const { id, data } of await notifications.planned()) {
      if (alarmTimeIn(data) === null) await notifications.cancel(id)
    }
    await Notifications.dismissAllNotificationsAsync()
  },

  onArrival(isWanted) {
    Notifications.setNotificationHandler({
      async handleNotification({ request: { content, trigger } }) {
        const isPushed = trigger !== null && 'type' in trigger && trigger.type === 'push'
        const shows = await isWanted({ data: content.data ?? {}, isPushed })
        return {
          shouldShowBanner: shows,
          shouldShowList: shows,
          shouldPlaySound: shows,
          shouldSetBadge: false,
        }
      },
    })
  },
  onTap(tapped) {
    const tell = ({ notification: { request } }: Notifications.NotificationResponse) =>
      tapped(request.identifier, request.content.data ?? {})
    const listening = Notifications.addNotificationResponseReceivedListener(tell)
    const atStart = Notifications.getLastNotificationResponse()
    if (atStart) tell(atStart)
    return () => listening.remove()
  },
}

function answerOf(answer: Notifications.NotificationPermissionsStatus): NotificationPermission {
  if (answer.granted) return 'granted'
  return answer.canAskAgain ? 'open' : 'refused'
}

async function openChannel(): Promise<void> {
  await Notifications.setNotificationChannelAsync(CHANNEL, {
    name: 'Reminders',
    importance: Notifications.AndroidImportance.HIGH,
    enableVibrate: true,
  })
}

/**
 * Only iOS supports `clock`, a time such as 9:00 that follows the phone's time zone. On other
 * systems, the app reschedules notifications when it is opened in another time zone.
 */
function triggerAt({ instant, clock }: NotificationTime): Notifications.NotificationTriggerInput {
  const { DATE, CALENDAR } = Notifications.SchedulableTriggerInputTypes
  if (clock === null || Platform.OS !== 'ios') {
    return { type: DATE, date: new Date(instant), channelId: CHANNEL }
  }
  return { type: CALENDAR, ...clock, second: 0, repeats: false }
}
