import { V2Text } from '@fendles/design'
import { PIGMENTS, pigments } from '@fendles/design/pigments'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const ROLES = ['fill', 'mark', 'tint', 'deep'] as const

export function ColourPage({ theme }: GalleryPageProps) {
  const { color } = theme
  const inks = { ink: color.ink, secondary: color.secondary, tertiary: color.tertiary }
  return (
    <>
      <Section theme={theme} title="Pigments">
        {PIGMENTS.map((name) => (
          <View key={name} style={styles.row}>
            <View style={styles.name}>
              <V2Text style="footnote" color={color.ink}>
                {name}
              </V2Text>
            </View>
            {ROLES.map((role) => (
              <View key={role} style={[styles.swatch, { backgroundColor: pigments[name][role] }]} />
            ))}
          </View>
        ))}
      </Section>
      <Section theme={theme} title="Text on a card">
        <View style={[styles.card, { backgroundColor: theme.level1.backgroundColor }]}>
          {Object.entries({ ...inks, accent: color.accent, danger: color.danger }).map(
            ([name, ink]) => (
              <V2Text key={name} style="body" color={ink}>
                {name}
              </V2Text>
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
