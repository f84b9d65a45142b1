import { AppText, HeaderControl } from '@fendles/design'
import { CaretLeftIcon, ListViewIcon } from '@fendles/design/glyphs/icons'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  /** Null before the first question. */
  title: string | null
  onBack(): void
  onOpenHistory?(): void
}

export function ThreadNav({ title, onBack, onOpenHistory }: Props) {
  return (
    <View style={styles.bar}>
      <HeaderControl glyph={CaretLeftIcon} label="Back" onPress={onBack} testID="chat-back" />
      <View style={styles.title}>
        {title !== null && (
          <AppText
            type="headline"
            role="heading"
            aria-level={1}
            numberOfLines={1}
            testID="chat-title"
          >
            {title}
          </AppText>
        )}
      </View>
      {onOpenHistory && (
        <HeaderControl glyph={ListViewIcon} label="Conversations" onPress={onOpenHistory} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
  },
  title: { flex: 1 },
})
