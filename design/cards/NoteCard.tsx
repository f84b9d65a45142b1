import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { GlyphRow } from '../glyphs/GlyphRow'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import { AppText } from '../type/AppText'
import { Card } from './Card'
import { CompactPicture } from './CompactPicture'

type Props = {
  title: string
  preview?: string
  /** The things found in the note. */
  items?: ComponentProps<typeof GlyphRow>['items']
  covers?: readonly string[]
  photo?: string
  onPress?(): void
  testID?: string
}

export function NoteCard({ title, preview, items = [], covers = [], ...props }: Props) {
  const { photo, onPress, testID } = props
  const { secondary } = useTheme().color
  return (
    <Card onPress={onPress} label={title} testID={testID}>
      <View style={styles.row}>
        <View style={styles.words}>
          <AppText type="headline" numberOfLines={2}>
            {title}
          </AppText>
          {preview ? (
            <AppText type="footnote" color={secondary} numberOfLines={2}>
              {preview}
            </AppText>
          ) : null}
          {items.length > 0 && (
            <View style={styles.items}>
              <GlyphRow items={items} />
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
  words: { flex: 1, minWidth: '50%', gap: space.s1 },
  items: { marginTop: space.s2 },
})
