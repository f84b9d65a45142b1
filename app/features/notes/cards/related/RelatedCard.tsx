import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { SkeletonBar, SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { SeeAllRow } from '../kit/SeeAllRow'
import { useCappedRows } from '../kit/useCappedRows'
import { RELATED_PICTURE_SIZE } from './RelatedPicture'
import { RelatedRow } from './RelatedRow'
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

const LINE_WIDTHS = [
  ['68%', '44%'],
  ['52%', '36%'],
  ['74%', '48%'],
] as const

const SEARCHING = 'Looking for notes like this one…'

function RelatedSkeleton() {
  const breath = useSkeletonBreath()
  useAnnouncement(SEARCHING)
  return (
    <View accessible aria-label={SEARCHING}>
      {LINE_WIDTHS.map(([title, reason]) => (
        <View key={title} style={styles.row}>
          <SkeletonShape
            breath={breath}
            width={RELATED_PICTURE_SIZE}
            height={RELATED_PICTURE_SIZE}
            radius={radius.sm}
          />
          <View style={styles.lines}>
            <SkeletonBar breath={breath} width={title} fontSize={15} />
            <SkeletonBar breath={breath} width={reason} fontSize={13} />
          </View>
        </View>
      ))}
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
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
    paddingVertical: space.s3,
  },
  lines: { flex: 1, gap: 6 },
})
