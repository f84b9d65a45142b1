import { PagePicture } from '@fendles/app/parts/files/PagePicture'
import type { RelatedNote } from '@fendles/client/reads/notes/relatedNotes'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { tileText } from './tileText'

export function RelatedPicture({ note }: { note: RelatedNote }) {
  const { stone } = useTheme().color
  return (
    <View aria-hidden style={[styles.tile, { backgroundColor: stone }]}>
      <PagePicture
        url={note.pictureUrl}
        fallback={
          <AppText type="caption" allowFontScaling={false} numberOfLines={4} style={styles.text}>
            {tileText(note)}
          </AppText>
        }
      />
    </View>
  )
}

export const RELATED_PICTURE_SIZE = 56

const styles = StyleSheet.create({
  tile: {
    width: RELATED_PICTURE_SIZE,
    height: RELATED_PICTURE_SIZE,
    borderRadius: radius.sm,
    overflow: 'hidden',
  },
  text: { margin: 6, fontSize: 9, lineHeight: 11 },
})
