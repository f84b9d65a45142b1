import { Pressable, StyleSheet, View } from 'react-native'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { AppText } from '../type/AppText'
import { families, textStyles, trackingPx } from '../type/typography'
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
      {action && (
        <Pressable
          role="button"
          testID={actionTestID}
          onPress={action.onPress}
          style={styles.action}
        >
          <AppText style={[styles.actionLabel, { color: ink }]}>{action.label}</AppText>
        </Pressable>
      )}
      <View style={[styles.rule, { backgroundColor: hairline }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  header: {
    height: SHEET_HEADER_HEIGHT,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    paddingLeft: grid.margin,
  },
  title: { ...textStyles.countEyebrow, textTransform: 'uppercase', flexShrink: 1 },
  action: {
    minWidth: 44,
    height: SHEET_HEADER_HEIGHT,
    alignItems: 'flex-end',
    justifyContent: 'center',
    paddingRight: grid.margin,
  },
  actionLabel: { fontFamily: families.sansSemiBold, fontSize: 12, letterSpacing: trackingPx(12) },
  rule: { position: 'absolute', bottom: 0, left: grid.margin, right: grid.margin, height: 1 },
})
