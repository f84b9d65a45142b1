import { StyleSheet } from 'react-native'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { families, textStyles } from '../type/typography'
import { PICKER_ROW_HEIGHT, SELECTED_ROW_INSET, SELECTED_ROW_RADIUS } from './pickerRowMetrics'

/** The look of the rows in fendle and value pickers. */
export function usePickerRowStyles() {
  const { accentSoft, ink, secondary, tertiary } = useV2Theme().color
  return {
    row: styles.row,
    selectedFill: [styles.selectedFill, { backgroundColor: accentSoft }],
    content: styles.content,
    name: [styles.name, { color: ink }],
    count: [styles.count, { color: tertiary }],
    countOnTint: { color: secondary },
  }
}

const styles = StyleSheet.create({
  row: { minHeight: PICKER_ROW_HEIGHT, justifyContent: 'center' },
  selectedFill: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    left: SELECTED_ROW_INSET,
    right: SELECTED_ROW_INSET,
    borderRadius: SELECTED_ROW_RADIUS,
  },
  content: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingRight: grid.margin,
    paddingVertical: 6,
  },
  name: { ...textStyles.denseRowTitle, flexShrink: 1 },
  count: {
    fontFamily: families.sans,
    fontSize: 11,
    marginLeft: 'auto',
    paddingLeft: grid.margin,
  },
})
