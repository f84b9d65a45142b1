import { ListGroup } from '@fendles/design'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { ComponentType } from 'react'
import { View } from 'react-native'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { AccountCard } from './AccountCard'

export type SettingsSection = { title: string; rows: ComponentType<SettingsRowProps>[] }

export function SettingsScreen({ sections }: { sections: SettingsSection[] }) {
  return (
    <SettingsPage title="Settings" eyebrow={null} back="/">
      <FrameScroll>
        <AccountCard />
        {sections.map(({ title, rows }) => (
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
    </SettingsPage>
  )
}
