import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

/** Text that somebody wrote to be read, such as an article. */
export function AuthoredProse({ paragraphs }: { paragraphs: readonly string[] }) {
  return (
    <View style={[documentStyles.margins, styles.prose]}>
      {paragraphs.map((paragraph, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: two paragraphs may say the same.
        <AppText key={at} type="body" selectable>
          {paragraph}
        </AppText>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ prose: { gap: space.s4 } })
