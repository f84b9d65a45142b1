import { filingProgressOf, noteFilingProgressRead } from '@fendles/client/reads/filingProgress'
import { type NotePageRow, notePageRead } from '@fendles/client/reads/notePage'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import { failure } from '@fendles/core/wording/failure'
import { EmptyState } from '@fendles/design'
import { Ground } from '@fendles/design/Ground'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { haptic } from '@fendles/design/motion/haptics'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAuth } from '../account/auth'
import { useActiveTimezone } from '../dates/useActiveTimezone'
import { NoteEditorCore } from '../editor/NoteEditorCore'
import type { NoteEditorHandle, NoteLook } from '../editor/NoteOnPage'
import { PhonePageSections } from '../editor/sections/PhonePageSections'
import { PhonePageSectionsProvider } from '../editor/sections/usePhoneSection'
import { useReadingTextSize } from '../editor/useReadingTextSize'
import { NoteFendleTags } from '../filing/NoteFendleTags'
import { UnreadFendles } from '../filing/UnreadFendles'
import { showMessage } from '../frame/appMessage'
import { screenColumn } from '../frame/chrome/screenColumn'
import { leaveScreen } from '../frame/navigation/leaveScreen'
import { useClient } from '../library/useClient'
import { useRead } from '../library/useRead'
import { confirmDeleteNote } from './deleteOpenNote'
import { NoteMoreSheet } from './NoteMoreSheet'
import { NoteNavBar } from './NoteNavBar'
import { noteDateLineWithState } from './noteDateLine'
import { openBodyLink } from './openBodyLink'
import { useReadingPosition } from './useReadingPosition'
import { writerOf } from './writer'

/** One note, written in like paper: there is nothing to save, and nothing moves as it opens. */
export function NoteScreen({ noteId }: { noteId: string }) {
  const { data: notes, isFetched, isError, refetch } = useRead(notePageRead(noteId))
  // A note that is deleted while it is open stays in sight, and says so.
  const [lastSeen, setLastSeen] = useState<NotePageRow>()
  const note = notes[0] ?? lastSeen
  if (note !== lastSeen) setLastSeen(note)
  const client = useClient()
  useEffect(() => {
    // Some notes are read by the server only once somebody opens them.
    void client.noteOpened(noteId)
  }, [client, noteId])

  const isMissing = isFetched && !note
  if (!isError && !isMissing) return <NotePage noteId={noteId} note={note} />
  return (
    <View style={styles.page}>
      <Ground />
      <NoteNavBar onBack={goBack} />
      {isMissing ? (
        <EmptyState glyph={NotesKindIcon} headline="This note is no longer here" />
      ) : (
        <EmptyState
          glyph={NotesKindIcon}
          headline={failure({ verb: 'read', object: 'that note' })}
          action={{ label: 'Try again', onPress: refetch }}
        />
      )}
    </View>
  )
}

const goBack = () => leaveScreen('/')

/** Without its row, which comes in a moment, the page is blank paper. */
function NotePage({ noteId, note }: { noteId: string; note: NotePageRow | undefined }) {
  const editor = useRef<NoteEditorHandle>(null)
  const [sections] = useState(() => new PhonePageSections())
  const filingRead = useRead(noteFilingProgressRead(noteId), filingProgressOf)
  const filing = filingRead.data
  const { initialOffset, remember } = useReadingPosition(noteId)
  const [isWriting, setWriting] = useState(false)
  const [scrolled, setScrolled] = useState<Scrolled>('not')
  const [isMoreOpen, setMoreOpen] = useState(false)
  const client = useClient()
  const person = useAuth()
  const zone = useActiveTimezone()
  const { textSize, textScale, setTextSize } = useReadingTextSize()

  function hear(message: PageMessage): void {
    if (message.type === 'focus') setWriting(message.focused)
    else if (message.type === 'link-press') void openBodyLink(message.href)
    else if (message.type === 'scroll') {
      setScrolled(scrolledBy(message.offset / (textScale ?? 1)))
      remember(message.offset)
    }
  }

  async function finish(): Promise<void> {
    try {
      await editor.current?.finish()
      haptic('sheetCommit')
    } catch {
      showMessage({ kind: 'failure', text: NOT_SAVED })
    }
  }

  // Fendles that came later would move the words. Without them one can still read and write.
  const isFilingKnown = filing !== null || filingRead.isError
  const isKnown =
    note !== undefined && isFilingKnown && initialOffset !== null && textScale !== null
  const look: NoteLook | null = isKnown
    ? {
        initialOffset,
        options: {
          textScale,
          placeholder: 'Write something',
          person: person ? writerOf(person) : undefined,
          head: { titlePlaceholder: 'Title', dateLine: noteDateLineWithState(note, zone) },
        },
      }
    : null
  return (
    <View style={styles.page} testID="note-page">
      <Ground />
      <NoteNavBar
        title={scrolled === 'past title' ? note?.title : null}
        edge={scrolled !== 'not'}
        onBack={goBack}
        onDone={isWriting ? () => void finish() : undefined}
        onMore={() => setMoreOpen(true)}
      />
      <View style={styles.words}>
        <NoteEditorCore
          ref={editor}
          noteId={noteId}
          look={look}
          sections={sections}
          onMessage={hear}
          onFailure={(text) => showMessage({ kind: 'failure', text })}
        />
      </View>
      <PhonePageSectionsProvider value={sections}>
        {filing && <NoteFendleTags noteId={noteId} filing={filing} />}
        {!filing && filingRead.isError && <UnreadFendles onRetry={filingRead.refetch} />}
      </PhonePageSectionsProvider>
      <NoteMoreSheet
        visible={isMoreOpen}
        onClose={() => setMoreOpen(false)}
        onDelete={() => confirmDeleteNote(client, noteId, goBack)}
        textSize={textSize}
        onTextSize={setTextSize}
      />
    </View>
  )
}

const NOT_SAVED = failure({ verb: 'save', object: 'your latest changes' })

type Scrolled = 'not' | 'a little' | 'past title'

/** Takes points at the normal text size. */
function scrolledBy(offset: number): Scrolled {
  if (offset <= 0) return 'not'
  return offset > TITLE_HEIGHT ? 'past title' : 'a little'
}

const TITLE_HEIGHT = 40

const styles = StyleSheet.create({
  page: { flex: 1 },
  words: { ...screenColumn, flex: 1 },
})
