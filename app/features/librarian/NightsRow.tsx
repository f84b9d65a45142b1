import { useAiConsent } from '../../base/person/aiConsent'
import { useMe } from '../../base/person/personRecord'
import { useChangeSetting } from '../../base/person/useChangeSetting'
import { useOnline } from '../../base/platform/useOnline'
import { unknownSetting } from '../../base/preferences/settingWording'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { SettingsToggleRow } from '../../parts/settings/rows/SettingsToggleRow'

export function NightsRow({ last }: SettingsRowProps) {
  const { data: person, isLoading } = useMe()
  const isAiOff = useAiConsent() === 'off'
  const isOnline = useOnline()
  const change = useChangeSetting()
  return (
    <SettingsToggleRow
      title="Work at night"
      detail="New notes are filed either way"
      statusNote={person ? undefined : unknownSetting(isLoading)}
      value={!isAiOff && (person?.librarianEnabled ?? false)}
      disabled={isAiOff || !isOnline}
      onValueChange={(librarianEnabled) => change({ librarianEnabled })}
      last={last}
    />
  )
}
