import { useMoment } from '@fendles/app/base/dates/useMoment'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { DocumentBand } from '@fendles/app/parts/documents/DocumentBand'
import { documentStyles } from '@fendles/app/parts/documents/documentStyles'
import { ManyNotes, SHOWN_NOTES } from '@fendles/app/parts/things/ManyNotes'
import { dayToken } from '@fendles/app/parts/things/thingDates'
import { mentionsOfThingRead } from '@fendles/client/reads/things/mentionsOfThing'
import type { NoteOfThing } from '@fendles/client/reads/things/notesOfThing'
import type { ThingOnPage } from '@fendles/client/reads/things/thingPage'
import { dropLink, restoreLink } from '@fendles/client/writes/things/thingLinks'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { numberWording } from '@fendles/core/wording/count'
import { failure } from '@fendles/core/wording/failure'
import { AppText } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { ClearIcon } from '@fendles/design/glyphs/icons'
import { layersChanged } from '@fendles/design/layers/strayTap'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { mentionWording } from './mentionWording'

type Props = { page: ThingOnPage; notes: readonly NoteOfThing[] }

export function PlaceNotes({ page: { thing }, notes }: Props) {
  const client = useClient()
  const moment = useMoment()
  const { thingId } = thing
  const { data: mentions, isFetched } = useRead(mentionsOfThingRead(thingId, SHOWN_NOTES))
  if (notes.length === 0 || !isFetched) return null
  const wordings = new Map(mentions.map((one) => [one.noteId, mentionWording(one)]))

  function takeOff({ noteId }: NoteOfThing): void {
    // The next note moves under the finger, so a double tap would take off that one too.
    layersChanged()
    void changeWithMessage({
      change: () => client.write(dropLink, noteId, thingId),
      undo: () => client.write(restoreLink, noteId, thingId),
      did: 'Taken off this place',
      failed: failure({ verb: 'take', object: 'that note off', detail: 'still here' }),
    })
  }

  return (
    <DocumentBand label={`Notes · ${numberWording(notes.length)}`} testID="place-notes">
      <ManyNotes
        thingId={thingId}
        rows={notes}
        renderRow={(note) => (
          <MentionRow
            key={note.noteId}
            words={wordings.get(note.noteId) ?? displayTitleOf(note)}
            day={dayToken(note.createdAt, moment)}
            onPress={() => openNote(note.noteId)}
            onTakeOff={note.linkedBy === 'user' ? () => takeOff(note) : null}
          />
        )}
      />
    </DocumentBand>
  )
}

type RowProps = {
  words: string
  day: string | null
  onPress(): void
  /** Null if the server linked the place to the note. Here, only links made by the person can be removed. */
  onTakeOff: (() => void) | null
}

function MentionRow({ words, day, onPress, onTakeOff }: RowProps) {
  const { secondary, hairline } = useTheme().color
  return (
    <View style={styles.row}>
      <PlainPressable
        target="row"
        onPress={onPress}
        testID="place-note"
        style={[documentStyles.margins, styles.text]}
      >
        <AppText type="callout" numberOfLines={3}>
          {words}
        </AppText>
        {day && (
          <AppText type="footnote" color={secondary}>
            {day}
          </AppText>
        )}
      </PlainPressable>
      {onTakeOff && (
        <GlyphButton glyph={ClearIcon} label="Take this note off the place" onPress={onTakeOff} />
      )}
      <RowSeparator color={hairline} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center' },
  text: {
    flex: 1,
    minHeight: layout.rowMin,
    justifyContent: 'center',
    gap: space.s1,
    paddingVertical: space.s3,
  },
})
