import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type Props = {
  paragraphs: readonly string[]
  /** Tells where each paragraph begins. */
  onPlace?(paragraph: number, y: number): void
}

/** Text that somebody wrote to be read, such as an article. */
export function AuthoredProse({ paragraphs, onPlace }: Props) {
  return (
    <View style={[documentStyles.margins, styles.prose]}>
      {paragraphs.map((paragraph, at) => (
        <AppText
          // biome-ignore lint/suspicious/noArrayIndexKey: two paragraphs may say the same.
          key={at}
          type="body"
          selectable
          onLayout={onPlace && (({ nativeEvent }) => onPlace(at, nativeEvent.layout.y))}
        >
          {paragraph}
        </AppText>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({ prose: { gap: space.s4 } })
