import { foldTypedName } from '@fendles/core/ids/textFolding'
import { numberWording } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { usePickerRowStyles } from '@fendles/design/pickers/usePickerRowStyles'
import { StyleSheet, View } from 'react-native'
import type { FilterOption } from './filterSections'
import { NoMatch } from './NoMatch'
import type { SectionProps } from './sectionProps'

export function ValueRows({ section, query, noun, onToggle }: SectionProps<'options'>) {
  const search = foldTypedName(query)
  const found = section.options.filter(({ label }) => foldTypedName(label).includes(search))
  return (
    <View role="group" aria-label={section.label}>
      {found.map((option) => (
        <ValueRow key={option.id} {...option} noun={noun} onPress={() => onToggle(option.id)} />
      ))}
      {found.length === 0 && <NoMatch label={section.label} query={query} />}
    </View>
  )
}

type RowProps = FilterOption & { noun: string; onPress(): void }

function ValueRow({ label, count = 0, picked, noun, onPress }: RowProps) {
  const rowStyles = usePickerRowStyles()
  return (
    <PlainPressable
      target="row"
      role="checkbox"
      aria-checked={picked}
      aria-label={`${label}, ${numberWording(count)} ${count === 1 ? noun : `${noun}s`}`}
      onPress={onPress}
      style={rowStyles.row}
    >
      {picked && <View style={rowStyles.selectedFill} />}
      <View style={[rowStyles.content, styles.flat]}>
        <AppText numberOfLines={2} style={rowStyles.name}>
          {label}
        </AppText>
        <AppText style={[rowStyles.count, picked && rowStyles.countOnTint]}>
          {numberWording(count)}
        </AppText>
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({ flat: { paddingLeft: grid.margin } })
