import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { NotTakenRow } from './notTaken'

type Props = {
  row: Pick<NotTakenRow, 'title' | 'message'>
  /** Asks whether other people may see the note, then sends the change again. */
  onAddAnyway?(): void
}

export function NotTakenLine({ row: { title, message }, onAddAnyway }: Props) {
  const { secondary, hairline } = useTheme().color
  return (
    <View style={styles.row}>
      <AppText type="subhead" numberOfLines={2}>
        {title}
      </AppText>
      <AppText type="footnote" color={secondary}>
        {message}
      </AppText>
      {onAddAnyway && <TextButton label="Add it anyway" inset={false} onPress={onAddAnyway} />}
      <RowSeparator color={hairline} left={0} right={0} />
    </View>
  )
}

const styles = StyleSheet.create({ row: { gap: space.s1, paddingVertical: space.s3 } })
