import { StyleSheet } from 'react-native'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'
import { SHEET_HEADER_HEIGHT } from './sheetChrome'

type Props = { label: string; onPress(): void; testID?: string }

/** The words at the end of a sheet's header that do something: "Done", "Reset". */
export function SheetHeaderAction({ label, onPress, testID }: Props) {
  const { color } = useV2Theme()
  return (
    <FeedbackPressable target="glyph" onPress={onPress} testID={testID} style={styles.action}>
      <AppText style={[styles.label, { color: color.ink }]}>{label}</AppText>
    </FeedbackPressable>
  )
}

const styles = StyleSheet.create({
  action: {
    minWidth: 44,
    height: SHEET_HEADER_HEIGHT,
    alignItems: 'flex-end',
    justifyContent: 'center',
    marginLeft: 'auto',
  },
  label: { fontFamily: families.sansSemiBold, fontSize: 12 },
})
