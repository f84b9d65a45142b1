import type { LibraryClient } from '@fendles/client/library/libraryClient'
import {
  DEFAULT_TASK_REMINDER_SETTINGS,
  type TaskReminderSettings,
} from '@fendles/core/tasks/taskReminderAt'
import { reminderSettingsSchema } from '@fendles/core/wire/person'
import { QueryObserver } from '@tanstack/react-query'
import { appLog } from '../../base/frame/appLog'
import { readFact, writeFact } from '../../base/library/libraryFacts'
import { queryClient } from '../../base/library/queryClient'
import { meQuery } from '../../base/person/personRecord'

const FACT = 'reminder_settings'
const storedSettings = reminderSettingsSchema.pick({ remindTasks: true, remindMorningHour: true })

/** Uses the settings stored on this phone until those from the server arrive. */
export function followReminderSettings(
  library: LibraryClient,
  onSettings: (settings: TaskReminderSettings) => void,
): () => void {
  let isOver = false
  /** The latest settings from the server, in their stored form. Null until they have arrived. */
  let lastText: string | null = null
  const warn = (what: string) => (error: unknown) =>
    appLog.error('reminders.settings', { what, cause: String(error) })

  void readFact(FACT, library)
    .catch(warn('read'))
    .then((text) => {
      if (!isOver && lastText === null) onSettings(readSettings(text ?? ''))
    })

  const stop = new QueryObserver(queryClient, meQuery).subscribe(({ data }) => {
    if (!data) return
    const { remindTasks, remindMorningHour } = data
    const settings = { remindTasks, remindMorningHour }
    const text = JSON.stringify(settings)
    if (text === lastText) return
    lastText = text
    onSettings(settings)
    writeFact(FACT, text, library).catch(warn('save'))
  })
  return () => {
    isOver = true
    stop()
  }
}

function readSettings(text: string): TaskReminderSettings {
  try {
    return storedSettings.parse(JSON.parse(text))
  } catch {
    return DEFAULT_TASK_REMINDER_SETTINGS
  }
}
