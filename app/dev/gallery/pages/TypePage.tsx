import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { scale, type TextStyleName } from '@fendles/design/type/typeScale'
import { StyleSheet, View } from 'react-native'
import { Section } from '../Section'

const names = Object.keys(scale) as TextStyleName[]

export function TypePage() {
  const { color } = useTheme()
  return (
    <>
      <Section title="Type scale">
        {names.map((name) => (
          <View key={name} style={styles.row}>
            <View style={styles.name}>
              <AppText type="caption" color={color.tertiary}>
                {name}
              </AppText>
            </View>
            <View style={styles.sample}>
              <AppText type={name}>Plum tart, Sunday</AppText>
            </View>
          </View>
        ))}
      </Section>
      <Section title="Section label" fullWidth>
        <SectionLabel label="Recently saved" color={color.secondary} />
      </Section>
    </>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'baseline', gap: space.s2 },
  name: { width: 76 },
  sample: { flex: 1 },
})
