import { AppText } from '@fendles/design'
import { grid } from '@fendles/design/grid'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { families, textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'

export function OfflineSavedBanner({ itemText }: { itemText: string }) {
  const { ink, tertiary, hairline } = useTheme().color
  return (
    <View style={styles.banner}>
      <AppText style={[textStyles.countEyebrow, { color: tertiary }]}>OFFLINE · SAVED</AppText>
      <AppText style={[textStyles.denseRowTitle, { color: ink }]}>{itemText}</AppText>
      <AppText style={[styles.line, { color: tertiary }]}>
        Queued. It gets filed when you’re back online.
      </AppText>
      <RowSeparator color={hairline} />
    </View>
  )
}

const styles = StyleSheet.create({
  banner: { paddingHorizontal: grid.margin, paddingBottom: space.s2 },
  line: { fontFamily: families.sans, fontSize: 11, lineHeight: 16 },
})
