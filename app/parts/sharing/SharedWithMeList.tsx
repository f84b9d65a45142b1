import type { SharedFendle } from '@fendles/client/reads/sharing/sharedFendles'
import type { SharedNoteRow } from '@fendles/client/reads/sharing/sharedNotes'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { arrivingWording } from '@fendles/core/sharing/arrivingWording'
import {
  fendleNameWording,
  ownersFendleWording,
  ownersNoteWording,
} from '@fendles/core/sharing/sharingWording'
import { AppText, ListGroup, Row } from '@fendles/design'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { LongRows } from '@fendles/design/lists/LongRows'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { SectionLabel } from '@fendles/design/type/SectionLabel'
import { StyleSheet, View } from 'react-native'
import { openFendle } from '../../base/frame/navigation/openFendle'
import { openNote } from '../../base/frame/navigation/openNote'
import { Face } from './Face'
import type { SharedWithMe } from './useSharedWithMe'

type Props = Pick<SharedWithMe, 'fendles' | 'notes'> & {
  /** A heading, for pages that also have other content. */
  title?: string
}

export function SharedWithMeList({ title, fendles, notes }: Props) {
  if (fendles.length + notes.length === 0) return null
  return (
    <>
      {title && (
        <AppText type="headline" role="heading" aria-level={2}>
          {title}
        </AppText>
      )}
      {fendles.length > 0 && (
        <View>
          <SectionLabel label="Fendles" allowWrap />
          <ListGroup testID="shared-fendles">
            {fendles.map((fendle) => (
              <FendleLine key={fendle.id} fendle={fendle} last={fendle === fendles.at(-1)} />
            ))}
          </ListGroup>
        </View>
      )}
      {notes.length > 0 && (
        <View>
          <SectionLabel label="Notes" allowWrap />
          <ListGroup testID="shared-notes">
            <LongRows
              rows={notes}
              renderRow={(note) => (
                <NoteLine key={note.id} note={note} last={note === notes.at(-1)} />
              )}
            />
          </ListGroup>
        </View>
      )}
    </>
  )
}

function FendleLine({ fendle, last }: { fendle: SharedFendle; last: boolean }) {
  const theme = useTheme()
  const { id, color, ownerId, ownerName, progress } = fendle
  const pigment = pigmentOfStoredColour(color)
  const mark = pigment ? fendleMark(theme, pigment.fill) : theme.color.secondary
  return (
    <Row
      lead={<Face person={{ id: ownerId, name: ownerName }} />}
      title={fendleNameWording(fendle.name, 'A fendle')}
      fact={arrivingWording(progress) ?? ownersFendleWording(ownerName)}
      trailingSlot={<View style={[styles.mark, { backgroundColor: mark }]} />}
      chevron
      last={last}
      onPress={() => openFendle(id)}
    />
  )
}

function NoteLine({ note, last }: { note: SharedNoteRow; last: boolean }) {
  const { id, ownerId, ownerName } = note
  return (
    <Row
      lead={<Face person={{ id: ownerId, name: ownerName }} />}
      title={displayTitleOf(note)}
      fact={ownersNoteWording(ownerName)}
      chevron
      last={last}
      onPress={() => openNote(id)}
    />
  )
}

const styles = StyleSheet.create({ mark: { width: 8, height: 8, borderRadius: 2 } })
