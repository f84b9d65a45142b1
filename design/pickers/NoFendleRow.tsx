import { View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { AppText } from '../type/AppText'
import { TreeLead } from './TreeLead'
import { usePickerRowStyles } from './usePickerRowStyles'

type Props = { label: string; selected: boolean; onPress(): void; testID?: string }

/** The row for no fendle. Its label is aligned with those of top-level fendles. */
export function NoFendleRow({ label, selected, onPress, testID }: Props) {
  const look = usePickerRowStyles()
  return (
    <PlainPressable
      target="row"
      role="radio"
      aria-checked={selected}
      testID={testID}
      onPress={onPress}
      style={look.row}
    >
      {selected && <View style={look.selectedFill} />}
      <View style={look.content}>
        <TreeLead />
        <AppText style={look.name}>{label}</AppText>
      </View>
    </PlainPressable>
  )
}
