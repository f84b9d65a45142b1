import { View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { AppText } from '../type/AppText'
import { TreeLead } from './TreeLead'
import { usePickerRowStyles } from './usePickerRowStyles'

type Props = { label: string; selected: boolean; onPress(): void; testID?: string }

/** A row in a fendle picker that isn't a fendle, such as "All fendles". Aligned with top-level fendles. */
export function NonFendleRow({ label, selected, onPress, testID }: Props) {
  const rowStyles = usePickerRowStyles()
  return (
    <PlainPressable
      target="row"
      role="radio"
      aria-checked={selected}
      testID={testID}
      onPress={onPress}
      style={rowStyles.row}
    >
      {selected && <View style={rowStyles.selectedFill} />}
      <View style={rowStyles.content}>
        <TreeLead />
        <AppText style={rowStyles.name}>{label}</AppText>
      </View>
    </PlainPressable>
  )
}
