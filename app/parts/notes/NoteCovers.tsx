import { noteCovers } from '@fendles/client/reads/notes/noteCovers'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../files/PagePicture'

type Props = {
  /** JSON. Null if the note has no covers. */
  covers: string | null
  width: number
}

/** The covers of the books and films in a note. */
export function NoteCovers({ covers, width }: Props) {
  const { card, stone } = useTheme().color
  const found = noteCovers(covers)
  if (!found) return null
  return (
    <View accessible role="img" aria-label={found.label} style={styles.pile}>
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

/** How much of each cover the next one hides. */
const COVERED = 0.58

const styles = StyleSheet.create({
  pile: { flexDirection: 'row', alignItems: 'flex-end' },
  cover: { aspectRatio: 2 / 3, borderRadius: 4, borderWidth: 1, overflow: 'hidden' },
})
