import { ListGroup } from '@fendles/design'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { View } from 'react-native'
import { FrameScroll } from '../frame/chrome/FrameScroll'
import { AccountCard } from './AccountCard'
import { SettingsChassis } from './SettingsChassis'
import { settingsSections } from './settingsSections'

export function SettingsScreen() {
  return (
    <SettingsChassis title="Settings" eyebrow={null} back="/">
      <FrameScroll>
        <AccountCard />
        {settingsSections.map(({ title, rows }) => (
          <View key={title}>
            <SectionLabel label={title} allowWrap />
            <ListGroup>
              {rows.map((SettingsRow, index) => (
                <SettingsRow key={SettingsRow.name} last={index === rows.length - 1} />
              ))}
            </ListGroup>
          </View>
        ))}
      </FrameScroll>
    </SettingsChassis>
  )
}
