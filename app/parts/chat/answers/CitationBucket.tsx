import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useNow } from '@fendles/app/base/dates/useNow'
import { openFile } from '@fendles/app/base/frame/navigation/openFile'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { useRead } from '@fendles/app/base/library/useRead'
import { citedNoteRead } from '@fendles/client/reads/notes/citedNotes'
import {
  citationDayWording,
  citationDisplay,
  citationSourcesLabel,
} from '@fendles/core/chat/citations'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { foundFileLabel, foundTitle } from '@fendles/core/search/foundFile'
import type { ChatCitation } from '@fendles/core/wire/chatStream'
import { AppText } from '@fendles/design'
import { CaretDownIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { type ReactNode, useState } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  citations: readonly ChatCitation[]
  /** Shown at the end of the line that opens the list. */
  children: ReactNode
}

export function CitationBucket({ citations, children }: Props) {
  const { secondary } = useTheme().color
  const [isOpen, setIsOpen] = useState(false)
  const label = citationSourcesLabel(citations.length)
  const Caret = isOpen ? CaretDownIcon : CaretRightIcon
  return (
    <View style={styles.bucket}>
      <View style={styles.line}>
        <PlainPressable
          target="glyph"
          aria-label={`${isOpen ? 'Hide' : 'Show'} ${label}`}
          aria-expanded={isOpen}
          onPress={() => setIsOpen(!isOpen)}
          style={styles.toggle}
        >
          <Caret color={secondary} size={icon.caret} />
          <AppText type="footnote" color={secondary}>
            {label}
          </AppText>
        </PlainPressable>
        {children}
      </View>
      {isOpen &&
        citations.map((citation) => <CitationCard key={citation.itemId} citation={citation} />)}
    </View>
  )
}

/** If the cited note isn't on this device, shows the quoted text. */
function CitationCard({ citation }: { citation: ChatCitation }) {
  const theme = useTheme()
  const { ink, secondary } = theme.color
  const zone = useActiveTimezone()
  const now = new Date(useNow([], { midnightIn: zone }))
  const { itemId, snippet, file } = citation
  const [note] = useRead(citedNoteRead(idFrom<NoteId>(itemId))).data
  const display = citationDisplay(snippet, note?.content)
  const open = () =>
    file ? openFile({ id: file.id, noteId: idFrom(itemId) }, file.page) : openNote(itemId)
  if (display === 'none') return null
  if (display === 'chip' || !note) {
    return (
      <PlainPressable target="glyph" role="link" aria-label={snippet} onPress={open}>
        <AppText type="footnote" color={secondary} numberOfLines={1} style={styles.snippet}>
          {snippet}
        </AppText>
      </PlainPressable>
    )
  }
  const isDone = note.status === 'done'
  const title = foundTitle(note, file)
  const due = { dueAt: note.dueAt, dueAllDay: note.dueAllDay === 1 }
  const about = (file && foundFileLabel(file, title)) || citationDayWording(due, now, zone)
  return (
    <SurfacePressable
      role="link"
      aria-label={title}
      onPress={open}
      surface={(isPressed) => [styles.card, cardSurface(theme, { isPressed })]}
    >
      <View style={styles.text}>
        <AppText
          type="name"
          numberOfLines={1}
          color={isDone ? secondary : ink}
          style={isDone && styles.done}
        >
          {title}
        </AppText>
        {about && (
          <AppText type="footnote" color={secondary} numberOfLines={1}>
            {about}
          </AppText>
        )}
      </View>
      <CaretRightIcon color={secondary} size={icon.caret} />
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  bucket: { gap: space.s2 },
  line: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'space-between', gap: space.s4 },
  toggle: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  snippet: { textDecorationLine: 'underline' },
  card: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingVertical: space.s3,
    paddingHorizontal: space.s3,
    borderRadius: radius.md,
  },
  text: { flex: 1, gap: 2 },
  done: { textDecorationLine: 'line-through' },
})
