import type { FendleId } from '@fendles/core/ids/recordId'
import { displayTitleOf, type TitledNote } from '@fendles/core/note-titles/displayTitle'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { useListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useLargeText } from '@fendles/design/type/useLargeText'
import { StyleSheet, View } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { fendlePigment } from '../fendles/fendlePigment'
import { useEveryFendle } from '../sharing/everyFendle'
import { FaceStack } from '../sharing/FaceStack'
import { NoteCovers } from './NoteCovers'
import { NoteMarkRow } from './NoteMarkRow'
import { type NoteProgress, noteProgressWording } from './progress/noteProgress'
import type { MarkRow } from './recentCard'
import { useNoteSharing } from './useNoteSharing'

const COVER_WIDTH = 20

type Props = {
  id: string
  /** While the note is loading, this is undefined and the row shows a placeholder. */
  note: TitledNote | undefined
  fendleId?: FendleId | null
  /** Text below the title, such as a date or a reason. */
  meta: string
  /** Shown if the Librarian wasn't sure where the note belongs. */
  guessMark?: string | null
  /** Icons for the note's contents. */
  marks?: MarkRow | null
  /** JSON for `noteCovers`. */
  covers?: string | null
  /** Replaces the other information below the title. */
  progress?: NoteProgress
}

export function NoteRow({ id, note, fendleId, meta, guessMark, progress, ...contents }: Props) {
  const { marks, covers = null } = contents
  const { data: fendles } = useEveryFendle()
  const sharing = useNoteSharing(id)
  const select = useListSelectionEntry()
  const theme = useTheme()
  const { accent, tertiary } = theme.color
  const hasLargeText = useLargeText()
  if (!note) return <RowPlaceholder />
  const pigment = fendleId ? fendlePigment(fendles, fendleId) : null
  const about = progress ? noteProgressWording(progress) : meta
  const runs =
    guessMark && !progress
      ? [{ text: guessMark, color: accent }, { text: `${SEPARATOR}${meta}` }]
      : about
  return (
    <DenseRow
      selectionId={id}
      title={displayTitleOf(note)}
      meta={hasLargeText ? undefined : runs}
      metaPrefix={
        !progress && (
          <>
            {covers && (
              <View style={styles.covers}>
                <NoteCovers covers={covers} width={COVER_WIDTH} />
              </View>
            )}
            {marks && <NoteMarkRow row={marks} color={tertiary} />}
            {sharing && (
              <FaceStack people={sharing.faces} spokenLabel={sharing.spokenLabel} size="xs" />
            )}
          </>
        )
      }
      secondLine={hasLargeText ? about : undefined}
      fendleColor={pigment ? fendleMark(theme, pigment.fill) : undefined}
      onPress={() => openNote(id)}
      onLongPress={select ? () => select(id) : undefined}
      testID={`note-row-${id}`}
    />
  )
}

/** Hidden from screen readers, because a long list keeps unused placeholders far below its visible rows. */
function RowPlaceholder() {
  return (
    <View aria-hidden>
      <SkeletonRows breath={useSkeletonBreath()} rows={1} />
    </View>
  )
}

const styles = StyleSheet.create({
  // Covers are higher than the text next to them, but all rows have the same height.
  covers: { marginVertical: -space.s2 },
})
