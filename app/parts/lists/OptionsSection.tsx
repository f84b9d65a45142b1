import { chip } from '@fendles/design/chips/chipGeometry'
import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { PickChip } from './PickChip'
import type { SectionProps } from './sectionProps'

type Props = Pick<SectionProps<'options'>, 'section' | 'isAlone' | 'onToggle'>

export function OptionsSection({ section, isAlone, onToggle }: Props) {
  const { id: field, label, options } = section
  return (
    <View role="group" aria-label={label}>
      {!isAlone && <SectionLabel label={label} />}
      <View style={styles.chips}>
        {options.map((option) => (
          <PickChip
            key={option.id}
            label={option.label}
            count={option.count}
            picked={option.picked}
            onPress={() => onToggle(option.id)}
            testID={`filter-${field}-${option.id}`}
          />
        ))}
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  chips: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: chip.gap,
    marginHorizontal: grid.margin,
    marginVertical: space.s2,
  },
})
