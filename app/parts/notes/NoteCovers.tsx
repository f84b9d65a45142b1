import { noteCovers } from '@fendles/client/reads/notes/noteCovers'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../files/PagePicture'
import { NotePhoto } from './NotePhoto'

type Props = {
  /** JSON. Null if the note has no covers. */
  covers: string | null
  width: number
}

/** The covers of the books and films in a note, or else its first photo. */
export function NoteCovers({ covers, width }: Props) {
  const { card, stone } = useTheme().color
  const found = noteCovers(covers)
  if (!found) return null
  const { photo, label } = found
  if (photo) return <NotePhoto file={photo} label={label} size={width / COVER_RATIO} />
  return (
    <View accessible role="img" aria-label={label} style={styles.pile}>
      {found.shown.map(({ url }, index) => (
        <View
          key={url}
          style={[
            styles.cover,
            { width, backgroundColor: stone, borderColor: card },
            index > 0 && { marginLeft: -width * COVERED },
          ]}
        >
          <PagePicture url={url} />
        </View>
      ))}
    </View>
  )
}

const COVER_RATIO = 2 / 3
/** How much of each cover the next one hides. */
const COVERED = 0.58

const styles = StyleSheet.create({
  pile: { flexDirection: 'row', alignItems: 'flex-end' },
  cover: { aspectRatio: COVER_RATIO, borderRadius: 4, borderWidth: 1, overflow: 'hidden' },
})
