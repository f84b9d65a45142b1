import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import { RelatedRow } from './RelatedRow'
import { RelatedSkeleton } from './RelatedSkeleton'
import { RELATED_FAILED } from './relatedTab'
import { useNoteRelated } from './useNoteRelated'
import { useRelatedActions } from './useRelatedActions'

const MAX_ROWS = 5

export function RelatedCard({ noteId }: { noteId: NoteId }) {
  const { data: notes, isError, refetch } = useNoteRelated(noteId)
  const { shown, seeAll } = useCappedRows(notes, MAX_ROWS)
  const actions = useRelatedActions(noteId)
  const zone = useActiveTimezone()
  const now = useToday(zone)
  if (notes.length === 0) return isError ? <Failed onRetry={refetch} /> : <RelatedSkeleton />
  return (
    <>
      {shown.map((note, index) => (
        <RelatedRow
          key={note.id}
          note={note}
          day={{ now, zone }}
          actions={actions}
          last={index === shown.length - 1}
        />
      ))}
      {seeAll && <SeeAllRow {...seeAll} />}
    </>
  )
}

function Failed({ onRetry }: { onRetry(): void }) {
  return (
    <View style={styles.failed}>
      <AppText type="subhead">{RELATED_FAILED}</AppText>
      <TextButton label={ACTION.tryAgain} onPress={onRetry} />
    </View>
  )
}

const styles = StyleSheet.create({
  failed: {
    alignItems: 'flex-start',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s4,
  },
})
