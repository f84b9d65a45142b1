import { ARTICLE_HEADING } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { documentStyles } from './documentStyles'

type Props = {
  paragraphs: readonly string[]
  onPlace?(paragraph: number, y: number): void
}

/** A longer text for reading, such as an article. */
export function AuthoredProse({ paragraphs, onPlace }: Props) {
  return (
    <View style={[documentStyles.margins, styles.prose]}>
      {paragraphs.map((paragraph, index) => {
        const isHeading = paragraph.startsWith(ARTICLE_HEADING)
        return (
          <AppText
            // biome-ignore lint/suspicious/noArrayIndexKey: two paragraphs may say the same.
            key={index}
            type={isHeading ? 'headline' : 'body'}
            role={isHeading ? 'heading' : undefined}
            selectable
            style={isHeading && index > 0 && styles.heading}
            onLayout={onPlace && (({ nativeEvent }) => onPlace(index, nativeEvent.layout.y))}
          >
            {isHeading ? paragraph.slice(ARTICLE_HEADING.length) : paragraph}
          </AppText>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({ prose: { gap: space.s4 }, heading: { marginTop: space.s3 } })
