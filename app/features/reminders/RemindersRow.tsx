import { useMe } from '../../base/person/personRecord'
import { SETTING_WORDING, unknownSetting } from '../../base/person/settingWording'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { SettingsToggleRow } from '../../parts/settings/rows/SettingsToggleRow'
import {
  requestReminderPermission,
  useReminderPermission,
} from '../../parts/tasks/day/reminderPermission'

export function RemindersRow({ last }: SettingsRowProps) {
  const { data: person, isLoading } = useMe()
  const permission = useReminderPermission()
  const change = useChangeSetting()
  const isOn = person?.remindTasks ?? false
  return (
    <SettingsToggleRow
      title="Remind me of tasks"
      detail="At their time, or in the morning"
      warning={isOn && permission === 'refused' ? SETTING_WORDING.refused : undefined}
      statusNote={person ? undefined : unknownSetting(isLoading)}
      value={isOn}
      onValueChange={(remindTasks) => {
        change({ remindTasks })
        if (remindTasks) void requestReminderPermission()
      }}
      last={last}
    />
  )
}
