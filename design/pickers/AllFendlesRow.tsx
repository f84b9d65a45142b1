import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { AppText } from '../type/AppText'
import { TREE_CARET_SLOT, TREE_SQUARE_NAME_GAP, TREE_SQUARE_SIZE } from './pickerRowMetrics'
import { usePickerRowStyles } from './usePickerRowStyles'

/** Also the label of a fendle chip while no fendle is chosen. */
export const ALL_FENDLES_LABEL = 'All fendles'

type Props = { selected: boolean; onPress(): void; testID: string }

/** The row that removes the filter; its label stands under those of the top-level fendles. */
export function AllFendlesRow({ selected, onPress, testID }: Props) {
  const look = usePickerRowStyles()
  return (
    <FeedbackPressable
      target="row"
      aria-selected={selected}
      testID={testID}
      onPress={onPress}
      style={look.row}
    >
      {selected && <View style={look.selectedFill} />}
      <View style={[look.content, styles.content]}>
        <AppText numberOfLines={1} style={look.name}>
          {ALL_FENDLES_LABEL}
        </AppText>
      </View>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  content: {
    paddingLeft: grid.margin + TREE_CARET_SLOT + TREE_SQUARE_SIZE + TREE_SQUARE_NAME_GAP,
  },
})
