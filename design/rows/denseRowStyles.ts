import { StyleSheet } from 'react-native'
import { families, textStyles } from '../type/typography'
import { FENDLE_SQUARE, LEADING_SLOT, TITLE_X } from './denseRowLayout'

export const denseRowStyles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', marginHorizontal: TITLE_X.noSlot },
  leading: {
    width: LEADING_SLOT.size,
    height: LEADING_SLOT.size,
    marginRight: LEADING_SLOT.gap,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: textStyles.denseRowTitle,
  meta: { fontFamily: families.sans, fontSize: 11, lineHeight: 16 },
  detail: { marginTop: 4 },
  fendleSquare: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
    marginLeft: FENDLE_SQUARE.metaGap,
  },
})
