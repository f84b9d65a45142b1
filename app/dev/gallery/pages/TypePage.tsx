import { V2Text } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { scale, type TextStyleName } from '@fendles/design/type/typeScale'
import { StyleSheet, View } from 'react-native'
import type { GalleryPageProps } from '../galleryPages'
import { Section } from '../Section'

const names = Object.keys(scale) as TextStyleName[]

export function TypePage({ theme }: GalleryPageProps) {
  return (
    <>
      <Section theme={theme} title="Type scale">
        {names.map((name) => (
          <View key={name} style={styles.row}>
            <View style={styles.name}>
              <V2Text style="caption" color={theme.color.tertiary}>
                {name}
              </V2Text>
            </View>
            <View style={styles.sample}>
              <V2Text style={name} color={theme.color.ink}>
                Plum tart, Sunday
              </V2Text>
            </View>
          </View>
        ))}
      </Section>
      <Section theme={theme} title="Section label" fullWidth>
        <SectionLabel label="Recently saved" color={theme.color.secondary} />
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', gap: space.s2 },
  name: { width: 76 },
  sample: { flex: 1 },
})
