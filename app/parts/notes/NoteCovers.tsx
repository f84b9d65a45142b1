import { noteCovers } from '@fendles/client/reads/noteCovers'
import { useTheme } from '@fendles/design/theme/useTheme'
import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../files/PagePicture'

type Props = {
  /** As a note was read with them. */
  covers: string | null
  /** Of each cover. */
  width: number
}

/** The books and films of a note, lying on each other like a small pile. */
export function NoteCovers({ covers, width }: Props) {
  const { card, stone } = useTheme().color
  const found = noteCovers(covers)
  if (!found) return null
  return (
    <View accessible role="img" aria-label={found.label} style={styles.pile}>
      {found.shown.map(({ url }, at) => (
        <View
          key={url}
          style={[
            styles.cover,
            { width, backgroundColor: stone, borderColor: card },
            at > 0 && { marginLeft: -width * COVERED },
          ]}
        >
          <PagePicture url={url} />
        </View>
      ))}
    </View>
  )
}

/** The part of each cover that the next one hides. */
const COVERED = 0.58

const styles = StyleSheet.create({
  pile: { flexDirection: 'row', alignItems: 'flex-end' },
  cover: { aspectRatio: 2 / 3, borderRadius: 4, borderWidth: 1, overflow: 'hidden' },
})
