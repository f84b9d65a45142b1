import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import type { RecentCard } from './recentCard'

export function NoteMetaLine({ meta, guessMark }: Pick<RecentCard, 'meta' | 'guessMark'>) {
  const { secondary, accent } = useTheme().color
  return (
    <View style={styles.line}>
      <AppText type="footnote" color={secondary} numberOfLines={1} style={styles.meta}>
        {meta}
      </AppText>
      {guessMark !== null && (
        <AppText type="footnote" color={accent}>
          {guessMark}
        </AppText>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  line: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 10 },
  meta: { flex: 1 },
})
