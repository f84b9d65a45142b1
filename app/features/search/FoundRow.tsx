import type { PlaceHit } from '@fendles/client/search/searchAnswer'
import { count } from '@fendles/core/wording/count'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { ChatIcon, FendlesIcon, PlacesKindIcon, UserIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { NamedRow } from '@fendles/design/rows/NamedRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { openConversation } from '../../base/frame/navigation/openConversation'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { openThing } from '../../base/frame/navigation/openThing'
import { useClient } from '../../base/library/useClient'
import { TaskRow } from '../../parts/tasks/TaskRow'
import { BandLabel } from './BandLabel'
import { MarkedRun } from './MarkedText'
import { openFoundNote } from './openFoundNote'
import { ResultRow } from './ResultRow'
import { SharedNoteRow } from './SharedNoteRow'
import type { Band, SearchItem } from './searchItems'
import { sourceLabel } from './sourceLabel'
import type { FoundSource } from './useSourcePassage'

type Props = {
  item: SearchItem
  onOpen(): void
  onSource(source: FoundSource): void
  onMore(band: Band): void
}

export function FoundRow({ item, onOpen, onSource, onMore }: Props) {
  const { db } = useClient()
  switch (item.kind) {
    case 'label':
      return <BandLabel label={item.label} about={item.about} />
    case 'fendle':
      return (
        <NamedRow
          glyph={FendlesIcon}
          name={item.fendle.name}
          about={item.fendle.sharing}
          onPress={() => {
            onOpen()
            openFendle(item.fendle.id)
          }}
        />
      )
    case 'place':
      return (
        <NamedRow
          glyph={PlacesKindIcon}
          name={item.place.name}
          about={aboutPlace(item.place)}
          onPress={() => {
            onOpen()
            if (item.place.kind === 'place')
              openThing({ thingId: item.place.placeId, kind: 'place' })
            else openNote(item.place.noteId)
          }}
        />
      )
    case 'person':
      return (
        <NamedRow
          glyph={UserIcon}
          name={item.person.name}
          about={count(item.person.noteCount, 'note')}
          onPress={() => {
            onOpen()
            openThing({ thingId: item.person.id, kind: 'person' })
          }}
        />
      )
    case 'task':
      return (
        <TaskRow
          entry={item.entry}
          drawnTitle={<MarkedRun text={item.entry.row.title} marks={item.marks} />}
          onOpen={onOpen}
        />
      )
    case 'note':
      return (
        <ResultRow
          note={item.note}
          onPress={() => {
            onOpen()
            const { id: noteId, sourceLocator, file } = item.note
            const label = sourceLabel(item.note) ?? 'Saved page'
            if (sourceLocator) onSource({ noteId, sourceLocator, label, file })
            else void openFoundNote(db, item.note)
          }}
        />
      )
    case 'shared':
      return <SharedNoteRow note={item.note} onOpen={onOpen} />
    case 'conversation':
      return (
        <NamedRow
          glyph={ChatIcon}
          name={item.conversation.title}
          about={item.conversation.lastWords}
          onPress={() => {
            onOpen()
            openConversation(item.conversation.id)
          }}
        />
      )
    case 'more':
      return <ShowMore label={item.label} onPress={() => onMore(item.band)} />
  }
}

function aboutPlace(place: PlaceHit): string {
  const notes = count(place.noteCount, 'note')
  return place.kind === 'place' && place.address ? `${notes}${SEPARATOR}${place.address}` : notes
}

function ShowMore({ label, onPress }: { label: string; onPress(): void }) {
  const { secondary, accent } = useTheme().color
  return (
    <PlainPressable
      target="row"
      aria-label={`Show more. ${label}`}
      onPress={onPress}
      style={styles.more}
    >
      <AppText type="footnote" color={secondary} style={styles.count}>
        {label}
      </AppText>
      <AppText type="footnote" color={accent}>
        Show more
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  more: { minHeight: layout.rowDense, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  count: { flex: 1 },
})
