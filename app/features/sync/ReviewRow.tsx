import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { ReviewLine } from './reviewLines'

export function ReviewRow({ title, message, action }: ReviewLine) {
  const { secondary, hairline } = useTheme().color
  return (
    <View style={styles.row}>
      <AppText type="subhead" numberOfLines={2}>
        {title}
      </AppText>
      <AppText type="footnote" color={secondary}>
        {message}
      </AppText>
      {action && <TextButton {...action} inset={false} />}
      <RowSeparator color={hairline} left={0} right={0} />
    </View>
  )
}

const styles = StyleSheet.create({ row: { gap: space.s1, paddingVertical: space.s3 } })
