import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { homeProfile } from '@fendles/design/header/homeProfile'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useAuth } from '../../base/account/auth'
import { accountName } from './accountWording'

const AVATAR_SIZE = 56

export function AccountCard() {
  const { accent, accentSoft, secondary } = useTheme().color
  const person = useAuth()
  if (person === null) return null
  const { emailAddress: email, fullName } = person
  return (
    <Card extra={styles.card}>
      <View aria-hidden style={[styles.avatar, { backgroundColor: accentSoft }]}>
        <AppText type="blockTitle" color={accent} maxFontSizeMultiplier={1}>
          {homeProfile({ fullName, email }).initials}
        </AppText>
      </View>
      <View style={styles.text}>
        <AppText type="headline">{accountName(person)}</AppText>
        <AppText type="footnote" color={secondary}>
          {email}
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
