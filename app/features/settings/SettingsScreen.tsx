import { AppText, ListGroup } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { personInitials } from '@fendles/design/header/personInitials'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import type { ComponentType } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAuth } from '../../base/account/auth'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import type { SettingsRowProps } from '../../parts/settings/rows/SettingsRowProps'
import { SettingsPage } from '../../parts/settings/SettingsPage'
import { accountName } from './accountWording'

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

const AVATAR_SIZE = 56

function AccountCard() {
  const { accent, accentSoft, secondary } = useTheme().color
  const person = useAuth()
  if (person === null) return null
  return (
    <Card extra={styles.card}>
      <View aria-hidden style={[styles.avatar, { backgroundColor: accentSoft }]}>
        <AppText type="blockTitle" color={accent} maxFontSizeMultiplier={1}>
          {personInitials(person)}
        </AppText>
      </View>
      <View style={styles.text}>
        <AppText type="headline">{accountName(person)}</AppText>
        <AppText type="footnote" color={secondary}>
          {person.emailAddress}
        </AppText>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', alignItems: 'center', gap: space.s4 },
  avatar: {
    width: AVATAR_SIZE,
    height: AVATAR_SIZE,
    borderRadius: radius.pill,
    alignItems: 'center',
    justifyContent: 'center',
  },
  text: { flex: 1, gap: 2 },
})
