import { View } from 'react-native'
import { PlainPressable } from '../motion/PlainPressable'
import { AppText } from '../type/AppText'
import { TreeLead } from './TreeLead'
import { usePickerRowStyles } from './usePickerRowStyles'

/** Also the label of a fendle chip while no fendle is chosen. */
export const ALL_FENDLES_LABEL = 'All fendles'

type Props = { selected: boolean; onPress(): void; testID: string }

/** The row that removes the filter; its label stands under those of the top-level fendles. */
export function AllFendlesRow({ selected, onPress, testID }: Props) {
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
        <AppText style={look.name}>{ALL_FENDLES_LABEL}</AppText>
      </View>
    </PlainPressable>
  )
}
