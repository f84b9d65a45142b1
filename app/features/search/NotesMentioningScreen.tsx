import { noteRowsOfThingRead } from '@fendles/client/reads/notes/noteLists'
import { thingNameRead } from '@fendles/client/reads/things/savedThings'
import { dayMonthToken } from '@fendles/core/dates/dayWording'
import type { ThingId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useToday } from '../../base/dates/useToday'
import { FrameList } from '../../base/frame/chrome/FrameList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useRead } from '../../base/library/useRead'
import { NoteRow } from '../../parts/notes/NoteRow'

export function NotesMentioningScreen({ thingId }: { thingId: ThingId }) {
  const { data: things } = useRead(thingNameRead(thingId))
  const { data: notes, isFetched, isError, refetch } = useRead(noteRowsOfThingRead(thingId))
  const zone = useActiveTimezone()
  const now = useToday(zone)

  function renderEmptyState() {
    if (notes.length > 0) return undefined
    if (isError)
      return <CouldNotRead glyph={NotesKindIcon} object="those notes" onRetry={refetch} />
    return isFetched ? (
      <EmptyState glyph={NotesKindIcon} headline="No notes mention it" />
    ) : undefined
  }
  return (
    <ScreenFrame testID="notes-naming" title={things[0]?.name ?? ''} eyebrow="NOTES WITH" back="/">
      <FrameList
        data={notes}
        keyExtractor={({ id }) => id}
        renderRow={(note) => (
          <View style={styles.row}>
            <NoteRow
              id={note.id}
              note={note}
              fendleId={note.fendleId}
              meta={dayMonthToken(note.createdAt, now, zone)}
            />
          </View>
        )}
        foot={renderEmptyState()}
      />
    </ScreenFrame>
  )
}

// Cancels the screen's margins, because note rows have their own.
const styles = StyleSheet.create({ row: { marginHorizontal: -layout.gutter } })
