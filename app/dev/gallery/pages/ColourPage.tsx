import { AppText } from '@fendles/design'
import { PIGMENTS, pigments } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { Section } from '../Section'

const ROLES = ['fill', 'mark', 'tint', 'deep'] as const

export function ColourPage() {
  const theme = useTheme()
  const { color } = theme
  const inks = { ink: color.ink, secondary: color.secondary, tertiary: color.tertiary }
  return (
    <>
      <Section title="Pigments">
        {PIGMENTS.map((name) => (
          <View key={name} style={styles.row}>
            <View style={styles.name}>
              <AppText type="footnote">{name}</AppText>
            </View>
            {ROLES.map((role) => (
              <View key={role} style={[styles.swatch, { backgroundColor: pigments[name][role] }]} />
            ))}
          </View>
        ))}
      </Section>
      <Section title="Text on a card">
        <View style={[styles.card, { backgroundColor: theme.card.backgroundColor }]}>
          {Object.entries({ ...inks, accent: color.accent, danger: color.danger }).map(
            ([name, ink]) => (
              <AppText key={name} type="body" color={ink}>
                {name}
              </AppText>
            ),
          )}
        </View>
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  name: { width: 88 },
  swatch: { flex: 1, height: 32, borderRadius: radius.sm },
  card: { padding: space.s4, borderRadius: radius.lg, gap: space.s1 },
})
