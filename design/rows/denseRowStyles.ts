import { StyleSheet } from 'react-native'
import { families, textStyles } from '../type/typography'
import {
  FENDLE_SQUARE,
  LEADING_SLOT,
  SECOND_LINE_GAP,
  TITLE_X,
  TWO_LINE_60,
} from './denseRowLayout'

export const denseRowStyles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', marginHorizontal: LEADING_SLOT.x },
  leading: {
    width: LEADING_SLOT.size,
    height: LEADING_SLOT.size,
    marginRight: TITLE_X.withSlot - LEADING_SLOT.x - LEADING_SLOT.size,
    alignItems: 'center',
    justifyContent: 'center',
  },
  title: textStyles.denseRowTitle,
  meta: { fontFamily: families.sans, fontSize: 11, lineHeight: TWO_LINE_60.detailLineHeight },
  detail: { marginTop: SECOND_LINE_GAP },
  fendleSquare: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
    marginLeft: FENDLE_SQUARE.metaGap,
  },
})
