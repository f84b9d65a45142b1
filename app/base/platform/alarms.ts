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
const ownAlarms = openAlarms({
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
    return (await systemRings()) ? plannedBySystem() : ownAlarms.planned()
  },
  async plan(alarm) {
    if (!(await systemRings())) return ownAlarms.plan(alarm)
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
    await ownAlarms.cancel(alarm.id)
  },
  async cancel(id) {
    await ownAlarms.cancel(id)
    await Notifications.cancelScheduledNotificationAsync(id)
  },
  async removeAll() {
    await ownAlarms.removeAll()
    for (const { id } of await plannedBySystem()) {
      await Notifications.cancelScheduledNotificationAsync(id)
    }
  },
  onRing(shown) {
    show = shown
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

/** Uses the alarm sound, which Android also plays in silent mode. */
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
