import type { OverflowRow } from '@fendles/core/things/overflowMenu'
import { StyleSheet } from 'react-native'
import { grid } from '../grid'
import { FeedbackPressable } from '../motion/FeedbackPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { textStyles } from '../type/typography'
import { ConsequenceSheetShell } from './ConsequenceSheetShell'
import { OVERFLOW_ROW_HEIGHT, overflowMenuContentHeight } from './overflowMenuHeight'
import { sheetPaint } from './sheetPaint'

type Props = { rows: OverflowRow[]; onAction(id: string): void; testID?: string }

/** The overflow menu of a detail page; its page says which rows there are. */
export function DocumentOverflowSheet({ rows, onAction, testID }: Props) {
  const { ink, hairline } = sheetPaint(useV2Theme())
  return (
    <ConsequenceSheetShell contentHeight={overflowMenuContentHeight(rows.length)} testID={testID}>
      {rows.map(({ id, label }) => (
        <FeedbackPressable
          key={id}
          target="row"
          testID={testID && `${testID}-${id}`}
          onPress={() => onAction(id)}
          style={styles.row}
        >
          <AppText numberOfLines={1} style={[textStyles.denseRowTitle, { color: ink }]}>
            {label}
          </AppText>
          <RowSeparator color={hairline} />
        </FeedbackPressable>
      ))}
    </ConsequenceSheetShell>
  )
}

const styles = StyleSheet.create({
  row: { height: OVERFLOW_ROW_HEIGHT, justifyContent: 'center', paddingHorizontal: grid.margin },
})
