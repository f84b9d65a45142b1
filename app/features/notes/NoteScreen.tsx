import { filingProgressOf, noteFilingProgressRead } from '@fendles/client/reads/filingProgress'
import { noteFilesRead } from '@fendles/client/reads/noteFiles'
import { type NotePageRow, notePageRead } from '@fendles/client/reads/notePage'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { EmptyState } from '@fendles/design'
import { Ground } from '@fendles/design/Ground'
import { NotesKindIcon } from '@fendles/design/glyphs/icons'
import { NotRead } from '@fendles/design/lists/NotRead'
import { haptic } from '@fendles/design/motion/haptics'
import { useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAuth } from '../../base/account/auth'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { showMessage } from '../../base/frame/appMessage'
import { screenColumn } from '../../base/frame/chrome/screenColumn'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { openFile } from '../../base/frame/navigation/openFile'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { showLinkMenu } from '../../base/links/showLinkMenu'
import { ScreenReady } from '../../base/reports/ScreenReady'
import { NoteEditorCore } from '../../parts/editor/NoteEditorCore'
import type { NoteEditorHandle, NoteLook } from '../../parts/editor/NoteOnPage'
import { PhonePageSections } from '../../parts/editor/sections/PhonePageSections'
import { PhonePageSectionsProvider } from '../../parts/editor/sections/usePhoneSection'
import { noteToolMarks } from '../../parts/editor/tools/noteToolMarks'
import { useNoteTools } from '../../parts/editor/tools/useNoteTools'
import { useReadingTextSize } from '../../parts/editor/useReadingTextSize'
import { useFilesInText } from '../../parts/files/useFilesInText'
import { followNoteLink } from '../../parts/notes/followNoteLink'
import { NoteNavBar } from '../../parts/notes/NoteNavBar'
import { noteDateLineWithState } from '../../parts/notes/noteDateLine'
import { openSpokenNote } from '../../parts/voice/openSpokenNote'
import { useNoteRecorder } from '../../parts/voice/useNoteRecorder'
import { VoiceRecorder } from '../../parts/voice/VoiceRecorder'
import { useNoteAiSheet } from '../../parts/writing/useNoteAiSheet'
import { NoteMenu } from './actions/NoteMenu'
import { useSavedNoteActions } from './actions/useSavedNoteActions'
import { endUndoOffer } from './additions/undoOffer'
import { NoteWithCards } from './cards/NoteWithCards'
import { useFollowMerge } from './cards/related/useFollowMerge'
import { NoteSections } from './NoteSections'
import { NotePageActionsProvider, useNotePageRegistry } from './pageActions'
import { RecordingStrip } from './recordings/RecordingStrip'
import { useNoteRecordings } from './recordings/useNoteRecordings'
import { NoteTools } from './tools/NoteTools'
import { useSelectionTask } from './tools/useSelectionTask'
import { useAddFiles } from './useAddFiles'
import { useFoundRange } from './useFoundRange'
import { useNoteMarks } from './useNoteMarks'
import { useReadingPosition } from './useReadingPosition'
import { useWorkBanner } from './work/useWorkBanner'
import { WorkBanner } from './work/WorkBanner'
import { writerOf } from './writer'
import { NoteAiSheet } from './writing/NoteAiSheet'
import { OfferCapsule } from './writing/OfferCapsule'
import { OfferDot } from './writing/OfferDot'
import { useOfferCapsule } from './writing/useOfferCapsule'

type Props = {
  noteId: NoteId
  /** What was looked for when the note was found; it opens there. */
  find?: string
}

/** One note, written in like paper: there is nothing to save, and nothing moves as it opens. */
export function NoteScreen({ noteId, find }: Props) {
  const { data: notes, isFetched, isError, refetch } = useRead(notePageRead(noteId))
  // A note that is deleted while it is open stays in sight, and says so.
  const [lastSeen, setLastSeen] = useState<NotePageRow>()
  const note = notes[0] ?? lastSeen
  if (note !== lastSeen) setLastSeen(note)
  useFollowMerge(noteId)
  const client = useClient()
  useEffect(() => {
    // Some notes are read by the server only once somebody opens them.
    void client.noteOpened(noteId)
  }, [client, noteId])

  const isMissing = isFetched && !note
  if (!isError && !isMissing) return <NotePage noteId={noteId} note={note} find={find} />
  return (
    <View style={styles.page}>
      <Ground />
      <NoteNavBar onBack={goBack} />
      {isMissing ? (
        <EmptyState glyph={NotesKindIcon} headline="This note is no longer here" />
      ) : (
        <NotRead glyph={NotesKindIcon} object="that note" onRetry={refetch} />
      )}
    </View>
  )
}

const goBack = () => leaveScreen('/')

/** Without its row, which comes in a moment, the page is blank paper. */
function NotePage({ noteId, note, find }: Props & { note: NotePageRow | undefined }) {
  const client = useClient()
  const editor = useRef<NoteEditorHandle>(null)
  const page = useNotePageRegistry()
  const [sections] = useState(() => new PhonePageSections())
  const filing = useRead(noteFilingProgressRead(noteId), filingProgressOf)
  const { initialOffset, remember } = useReadingPosition(noteId)
  const [hasCaret, setHasCaret] = useState(false)
  const tools = useNoteTools(editor, { isWriting: hasCaret })
  const isWriting = hasCaret || tools.areInUse
  const [isSaving, setSaving] = useState(false)
  const [scrolled, setScrolled] = useState<Scrolled>('not')
  const [isMoreOpen, setMoreOpen] = useState(false)
  const [textHeight, setTextHeight] = useState<number | null>(null)
  const isShown = textHeight !== null
  const inWords = useNoteMarks(noteId, { isWriting, isShown })
  useFoundRange(noteId, { query: find, editor, isShown })
  const savedActions = useSavedNoteActions(noteId, editor)
  const aiSheet = useNoteAiSheet(editor)
  const makeTask = useSelectionTask(noteId, editor)
  const { addFiles, addPasted } = useAddFiles(noteId, editor)
  const voice = useNoteRecorder()
  const recordings = useNoteRecordings(noteId)
  const files = useRead(noteFilesRead(noteId))
  const filesInText = useFilesInText(editor, files.data)
  const work = useWorkBanner(noteId, {
    filing: filing.data,
    files: files.data,
    isToolSheetOpen: aiSheet.isOpen,
  })
  const capsule = useOfferCapsule(noteId, {
    isSheetOpen: aiSheet.isOpen,
    isWorking: savedActions.busy !== null,
  })
  const person = useAuth()
  const zone = useActiveTimezone()
  const { textSize, textScale, setTextSize } = useReadingTextSize()

  function hear(message: PageMessage): void {
    tools.hear(message)
    filesInText.hear(message)
    inWords.hear(message)
    if (message.type === 'focus') setHasCaret(message.focused)
    else if (message.type === 'update') hearTyping()
    else if (message.type === 'link-press') followLink(message.href)
    else if (message.type === 'link-hold') showLinkMenu(message.href)
    else if (message.type === 'paste') addPasted(message)
    else if (message.type === 'body-measure') setTextHeight(message.height)
    else if (message.type === 'scroll') {
      setScrolled(scrolledBy(message.offset / (textScale ?? 1)))
      remember(message.offset)
    }
  }

  function hearTyping(): void {
    capsule.dismiss()
    endUndoOffer()
  }

  function followLink(address: string): void {
    // While one writes, the cards stay away.
    if (page.actions.seekSource(address)) editor.current?.blur()
    else followNoteLink(address, (id) => openFile({ id, noteId }))
  }

  function openAiSheet(): void {
    capsule.dismiss()
    aiSheet.open({ isWriting })
    tools.closePanel()
  }

  const marks = noteToolMarks({
    tools,
    onMakeTask: makeTask,
    onAddFiles: addFiles,
    onRecord: () => voice.start(() => openSpokenNote(client, noteId)),
    onAiActions: openAiSheet,
    offerDot: capsule.dot && <OfferDot {...capsule.dot} />,
  })

  async function finish(): Promise<void> {
    const saving = editor.current?.finish()
    tools.closePanel()
    setSaving(true)
    try {
      await saving
      haptic('sheetCommit')
    } catch {
      showMessage({ kind: 'failure', text: NOT_SAVED })
    }
    setSaving(false)
  }

  // Fendles, files or a player that came later would move the words. Without them one can still read and write.
  const isFilingKnown = filing.data !== null || filing.isError
  const areRecordingsKnown = recordings.isFetched || recordings.isError
  const areFilesKnown = files.isFetched || files.isError
  const isKnown =
    note !== undefined &&
    isFilingKnown &&
    areRecordingsKnown &&
    areFilesKnown &&
    initialOffset !== null &&
    textScale !== null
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
    <NotePageActionsProvider value={page}>
      <View style={styles.page} testID="note-page">
        <Ground />
        <ScreenReady ready={isShown} />
        <NoteWithCards
          noteId={noteId}
          bar={
            <>
              <NoteNavBar
                title={savedActions.busy ?? (scrolled === 'past title' ? note?.title : null)}
                edge={scrolled !== 'not'}
                onBack={goBack}
                // Its going tells that the words are safe.
                onDone={isWriting || isSaving ? () => void finish() : undefined}
                onMore={() => setMoreOpen(true)}
                news={
                  work ? (
                    <WorkBanner {...work} />
                  ) : (
                    capsule.text && <OfferCapsule text={capsule.text} onPress={openAiSheet} />
                  )
                }
              />
              {!voice.state && <RecordingStrip noteId={noteId} />}
            </>
          }
          isWriting={isWriting}
          textHeight={textHeight}
          onStopWriting={() => editor.current?.blur()}
          onShow={(range) => editor.current?.show(range)}
          renderTools={(rail) => (
            <NoteTools
              noteId={noteId}
              tools={tools}
              marks={marks}
              recorder={voice.state && <VoiceRecorder {...voice} state={voice.state} />}
              rail={rail}
            />
          )}
        >
          <View style={styles.words}>
            <NoteEditorCore
              ref={editor}
              noteId={noteId}
              look={look}
              sections={sections}
              files={filesInText.shown}
              marks={inWords.marks}
              {...tools.covered}
              onMessage={hear}
              onFailure={(text) => showMessage({ kind: 'failure', text })}
            />
          </View>
        </NoteWithCards>
        <PhonePageSectionsProvider value={sections}>
          <NoteSections noteId={noteId} note={note} filing={filing} voice={voice} />
        </PhonePageSectionsProvider>
        <NoteMenu
          noteId={noteId}
          note={note}
          saved={savedActions}
          visible={isMoreOpen}
          onClose={() => setMoreOpen(false)}
          textSize={textSize}
          onTextSize={setTextSize}
        />
        <NoteAiSheet noteId={noteId} sheet={aiSheet} />
      </View>
    </NotePageActionsProvider>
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
