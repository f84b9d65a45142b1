import { openLink } from '@fendles/app/base/links/openLink'
import { visibleWebSources, webSourceLabel } from '@fendles/core/chat/webSources'
import type { ChatWebSource } from '@fendles/core/wire/chatStream'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

export function WebSourceRow({ sources }: { sources: readonly ChatWebSource[] }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.row}>
      {visibleWebSources(sources).map((source) => (
        <PlainPressable
          key={source.url}
          target="glyph"
          role="link"
          onPress={() => void openLink(source.url)}
          style={styles.link}
        >
          <AppText type="footnote" color={secondary} numberOfLines={1} style={styles.label}>
            {webSourceLabel(source)}
          </AppText>
        </PlainPressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s3, rowGap: space.s1 },
  link: { maxWidth: 220 },
  label: { textDecorationLine: 'underline' },
})
