import { StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { RowSeparator } from '../rows/RowSeparator'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { textStyles } from '../type/typography'
import { SheetHeaderAction } from './SheetHeaderAction'
import { SHEET_HEADER_HEIGHT } from './sheetChrome'
import { sheetPaint } from './sheetPaint'

type Props = {
  title: string
  action?: { label: string; onPress(): void }
  actionTestID?: string
}

/** The header of sheets that are titled in small capitals. */
export function SheetEyebrowHeader({ title, action, actionTestID }: Props) {
  const { ink, hairline } = sheetPaint(useV2Theme())
  return (
    <View style={styles.header}>
      <AppText role="heading" numberOfLines={1} style={[styles.title, { color: ink }]}>
        {title}
      </AppText>
      {action && <SheetHeaderAction {...action} testID={actionTestID} />}
      <RowSeparator color={hairline} />
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    height: SHEET_HEADER_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: grid.margin,
  },
  title: { ...textStyles.countEyebrow, textTransform: 'uppercase', flexShrink: 1 },
})
