import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlyphRow } from '../glyphs/GlyphRow'
import type { DesignTheme } from '../theme/designTheme'
import { space } from '../tokens'
import { V2Text } from '../type/V2Text'
import { Card } from './Card'
import { CompactPicture } from './CompactPicture'

type Props = {
  theme: DesignTheme
  title: string
  preview?: string
  /** The things found in the note. */
  items?: ComponentProps<typeof GlyphRow>['items']
  covers?: readonly string[]
  photo?: string
  onPress?(): void
  testID?: string
}

export function NoteCard({ theme, title, preview, items = [], covers = [], ...props }: Props) {
  const { photo, onPress, testID } = props
  const { ink, secondary } = theme.color
  return (
    <Card theme={theme} onPress={onPress} label={title} testID={testID}>
      <View style={styles.row}>
        <View style={styles.words}>
          <V2Text style="headline" color={ink} numberOfLines={2}>
            {title}
          </V2Text>
          {preview ? (
            <V2Text style="footnote" color={secondary} numberOfLines={2}>
              {preview}
            </V2Text>
          ) : null}
          {items.length > 0 && (
            <View style={styles.items}>
              <GlyphRow theme={theme} items={items} />
            </View>
          )}
        </View>
        <CompactPicture covers={covers} photo={photo} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start' },
  words: { flex: 1, gap: space.s1 },
  items: { marginTop: space.s2 },
})
