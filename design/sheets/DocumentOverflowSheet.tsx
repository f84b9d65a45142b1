import type { OverflowRow } from '@fendles/core/things/overflowMenu'
import { StyleSheet } from 'react-native'
import { grid } from '../grid'
import { PlainPressable } from '../motion/PlainPressable'
import { RowSeparator } from '../rows/RowSeparator'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { AppText } from '../type/AppText'
import { textStyles } from '../type/typography'
import { SheetShell } from './SheetShell'

type Props = { rows: OverflowRow[]; onAction(id: string): void; testID?: string }

/** The overflow menu of a detail page; its page says which rows there are. */
export function DocumentOverflowSheet({ rows, onAction, testID }: Props) {
  const { danger, ink, secondary, hairlineOnCard } = useTheme().color
  return (
    <SheetShell label="More actions" testID={testID}>
      {rows.map(({ id, label, value }, index) => (
        <PlainPressable
          key={id}
          target="row"
          testID={testID && `${testID}-${id}`}
          onPress={() => onAction(id)}
          style={styles.row}
        >
          <AppText
            color={id === 'delete' ? danger : ink}
            style={[textStyles.denseRowTitle, styles.label]}
          >
            {label}
          </AppText>
          {value && (
            <AppText type="callout" color={secondary}>
              {value}
            </AppText>
          )}
          {index < rows.length - 1 && <RowSeparator color={hairlineOnCard} />}
        </PlainPressable>
      ))}
    </SheetShell>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: 46,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: grid.margin,
    paddingVertical: space.s2,
  },
  label: { flex: 1 },
})
