import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import * as Notifications from 'expo-notifications'
import { type Alarm, type AlarmPort, alarmData, alarmTimeIn } from './alarmPort'
import { ring } from './alarmSound'
import { openAlarms } from './openAlarms'

const CHANNEL = 'timers'
const SOUND = 'timer.wav'

let savedAlarms: Alarm[] = []
let show = (_alarm: Alarm) => {}

/** Used if notifications aren't allowed. These alarms only ring while the app is open. */
const inAppAlarms = openAlarms({
  read: () => savedAlarms,
  write: (alarms) => {
    savedAlarms = alarms
  },
  inTurn: createSerialQueue(),
  ring: () => void ring(),
  show: (alarm) => show(alarm),
})

export const alarms: AlarmPort = {
  async planned() {
    return (await systemRings()) ? plannedBySystem() : inAppAlarms.planned()
  },
  async plan(alarm) {
    if (!(await systemRings())) return inAppAlarms.plan(alarm)
    await openChannel()
    await Notifications.scheduleNotificationAsync({
      identifier: alarm.id,
      content: {
        title: alarm.title,
        body: alarm.body,
        data: alarmData(alarm),
        sound: SOUND,
        interruptionLevel: 'timeSensitive',
      },
      trigger: {
        type: Notifications.SchedulableTriggerInputTypes.DATE,
        // Rounded up, because the system drops fractions of a second and rejects times in the past.
        date: new Date(Math.ceil(alarm.at / 1000) * 1000),
        channelId: CHANNEL,
        delivery: 'alarmClock',
      },
    })
    // Removes an earlier version of this alarm, from before notifications were allowed.
    await inAppAlarms.cancel(alarm.id)
  },
  async cancel(id) {
    await inAppAlarms.cancel(id)
    await Notifications.cancelScheduledNotificationAsync(id)
  },
  async removeAll() {
    await inAppAlarms.removeAll()
    for (const { id } of await plannedBySystem()) {
      await Notifications.cancelScheduledNotificationAsync(id)
    }
  },
  onRing(listener) {
    show = listener
  },
}

async function systemRings(): Promise<boolean> {
  return (await Notifications.getPermissionsAsync()).granted
}

async function plannedBySystem(): Promise<Alarm[]> {
  const requests = await Notifications.getAllScheduledNotificationsAsync()
  return requests.flatMap(({ identifier: id, content: { title, body, data } }) => {
    const at = alarmTimeIn(data ?? {})
    return at === null ? [] : [{ id, at, title: title ?? '', body: body ?? '', data: data ?? {} }]
  })
}

/** Timers count as alarms, because Android plays alarms in silent mode too. */
async function openChannel(): Promise<void> {
  const { AndroidAudioContentType, AndroidAudioUsage, AndroidImportance } = Notifications
  await Notifications.setNotificationChannelAsync(CHANNEL, {
    name: 'Timers',
    importance: AndroidImportance.MAX,
    enableVibrate: true,
    sound: SOUND,
    audioAttributes: {
      usage: AndroidAudioUsage.ALARM,
      contentType: AndroidAudioContentType.SONIFICATION,
    },
  })
}
