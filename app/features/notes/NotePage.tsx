import {
  filingProgressOf,
  noteFilingProgressRead,
} from '@fendles/client/reads/fendles/filingProgress'
import type { NotePageRow } from '@fendles/client/reads/notes/notePage'
import { peopleOfNoteRead } from '@fendles/client/reads/sharing/people'
import type { NoteId } from '@fendles/core/ids/recordId'
import { dedupePeople } from '@fendles/core/sharing/people'
import { Ground } from '@fendles/design/Ground'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { showMessage } from '../../base/frame/appMessage'
import { screenColumn } from '../../base/frame/chrome/screenColumn'
import { PageTitle } from '../../base/frame/PageTitle'
import { useRead } from '../../base/library/useRead'
import { ScreenReady } from '../../base/reports/ScreenReady'
import { NoteEditorCore } from '../../parts/editor/NoteEditorCore'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { NotePageSections } from '../../parts/editor/sections/NotePageSections'
import { NotePageSectionsProvider } from '../../parts/editor/sections/useNotePageSection'
import { useOpenedNote } from '../../parts/editor/useOpenedNote'
import { useReadingTextSize } from '../../parts/editor/useReadingTextSize'
import { noteDateLineWithState } from '../../parts/notes/noteDateLine'
import { PeopleHere } from '../../parts/sharing/PeopleHere'
import { useNoteRecorder } from '../../parts/voice/useNoteRecorder'
import { useNoteAiSheet } from '../../parts/writing/useNoteAiSheet'
import { NoteMenu } from './actions/NoteMenu'
import { useSavedNoteActions } from './actions/useSavedNoteActions'
import { endUndoOffer } from './additions/undoOffer'
import { NoteWithCards } from './cards/NoteWithCards'
import type { NoteCardKind } from './cards/noteCardKinds'
import { useFollowMerge } from './cards/related/useFollowMerge'
import { useFileAfterTyping } from './filing/useFileAfterTyping'
import { NotePageBar } from './NotePageBar'
import { NoteSections } from './NoteSections'
import { NotePageActionsProvider, useNotePageRegistry } from './pageActions'
import { useNoteRecordings } from './recordings/useNoteRecordings'
import { SharingOfNote } from './shared/SharingOfNote'
import { showLine } from './shared/showLine'
import { shownTitle } from './shared/shownTitle'
import { useChangesNews } from './shared/useChangesNews'
import { useNewReadersNews } from './shared/useNewReadersNews'
import { useNoteChanges } from './shared/useNoteChanges'
import { NoteTools } from './tools/NoteTools'
import { useNoteEditor } from './useNoteEditor'
import { useNoteOptions } from './useNoteOptions'
import { useNoteWork } from './work/useNoteWork'
import { NoteAiSheet } from './writing/NoteAiSheet'
import { OfferDot } from './writing/OfferDot'
import { useOfferCapsule } from './writing/useOfferCapsule'

type Props = {
  noteId: NoteId
  /** The page stays blank until this row has been read. */
  note: NotePageRow | undefined
  /** The search query that led to this note. The note opens at the first match. */
  find?: string
  /** The card that contains the match. */
  opensOn?: NoteCardKind
}

/** The page of one of the person's own notes. */
export function NotePage({ noteId, note, find, opensOn }: Props) {
  const editor = useRef<NoteEditorHandle>(null)
  const page = useNotePageRegistry()
  const [sections] = useState(() => new NotePageSections())
  const [isMoreOpen, setMoreOpen] = useState(false)
  const filing = useRead(noteFilingProgressRead(noteId), filingProgressOf)
  const recordings = useNoteRecordings(noteId)
  const voice = useNoteRecorder()
  const savedActions = useSavedNoteActions(noteId, editor, voice.recorder)
  const opened = useOpenedNote(noteId)
  const people = useRead(peopleOfNoteRead(noteId), dedupePeople)
  const changes = useNoteChanges(noteId, { document: opened.document, people: people.data })
  const getTitle = () => shownTitle(opened.document)
  const pageTitle = note?.title || (opened.document ? getTitle() : '')
  const newReaders = useNewReadersNews(noteId, getTitle)
  const zone = useActiveTimezone()
  const aiSheet = useNoteAiSheet(editor)
  const { textSize, textScale, setTextSize } = useReadingTextSize()
  const fileAfterTyping = useFileAfterTyping(noteId)
  const editorState = useNoteEditor(noteId, editor, {
    find,
    seekSource: page.actions.seekSource,
    onTyping() {
      capsule.dismiss()
      endUndoOffer()
      fileAfterTyping()
      newReaders.onTyping()
    },
  })
  const { tools, isWriting, scrolled, textHeight, files } = editorState
  const badge = opened.snapshot?.status.badge
  const isUnsent = badge === 'saving' || badge === 'offline'
  useFollowMerge(noteId, { isWriting: isWriting || isUnsent })
  const work = useNoteWork(noteId, {
    filing: filing.data,
    files: files.data,
    tidying: voice.tidying,
    isToolSheetOpen: aiSheet.isOpen,
  })
  const capsule = useOfferCapsule(noteId, {
    isSheetOpen: aiSheet.isOpen,
    // The bar shows work in progress in the capsule's place.
    isWorking: savedActions.busy !== null || work !== null,
  })

  // Wait for fendles, files, recordings and people, because adding them later would move the text. If reading them
  // fails, the note opens without them.
  const isFilingKnown = filing.data !== null || filing.isError
  const areRecordingsKnown = recordings.isFetched || recordings.isError
  const areFilesKnown = files.isFetched || files.isError
  const arePeopleKnown = people.isFetched || people.isError
  const noteOptions = useNoteOptions(note ? noteDateLineWithState(note, zone) : null, {
    initialPlace: editorState.initialPlace,
    textScale,
    areSectionsKnown: isFilingKnown && areRecordingsKnown && areFilesKnown && arePeopleKnown,
    mayWrite: true,
  })
  const changesNews = useChangesNews(noteId, {
    marks: changes.marks,
    people: people.data,
    onShow: (line) => showLine(editor, opened.document, line),
  })

  function openAiSheet(): void {
    capsule.dismiss()
    aiSheet.open({ isWriting })
    tools.closePanel()
  }

  return (
    <NotePageActionsProvider value={page}>
      <View style={styles.page} testID="note-page">
        <Ground />
        <PageTitle title={pageTitle} />
        <ScreenReady ready={textHeight !== null} />
        <NoteWithCards
          noteId={noteId}
          bar={
            <NotePageBar
              noteId={noteId}
              title={
                savedActions.busy ?? (scrolled === 'past title' ? (note?.title ?? null) : null)
              }
              isOverText={scrolled !== 'not'}
              work={work}
              isRecording={voice.state !== null}
              offer={capsule.text}
              onOffer={openAiSheet}
              newReaders={newReaders.news}
              changes={changesNews}
              onDone={editorState.onDone}
              onMore={() => setMoreOpen(true)}
            >
              <PeopleHere noteId={noteId} getTitle={getTitle} presence={opened.presence} />
            </NotePageBar>
          }
          opensOn={opensOn}
          isWriting={isWriting}
          textHeight={textHeight}
          onStopWriting={() => editor.current?.blur()}
          onShow={(range) => editor.current?.show(range)}
          renderTools={(rail) => (
            <NoteTools
              noteId={noteId}
              editor={editor}
              tools={tools}
              voice={voice}
              onAddFiles={editorState.addFiles}
              onAiActions={openAiSheet}
              offerDot={capsule.dot && <OfferDot {...capsule.dot} />}
              rail={rail}
            />
          )}
        >
          <View style={styles.text}>
            <NoteEditorCore
              ref={editor}
              noteId={noteId}
              opened={opened}
              noteOptions={noteOptions}
              sections={sections}
              files={editorState.filesInText}
              marks={editorState.marks}
              changes={changes.shown}
              {...tools.covered}
              onMessage={editorState.hear}
              onFailure={(text) => showMessage({ kind: 'failure', text })}
            />
          </View>
        </NoteWithCards>
        <NotePageSectionsProvider value={sections}>
          <NoteSections noteId={noteId} note={note} filing={filing} voice={voice} />
          <SharingOfNote noteId={noteId} getTitle={getTitle} people={people.data} />
        </NotePageSectionsProvider>
        <NoteMenu
          noteId={noteId}
          note={note}
          getTitle={getTitle}
          saved={savedActions}
          visible={isMoreOpen}
          onClose={() => setMoreOpen(false)}
          textSize={textSize}
          onTextSize={setTextSize}
        />
        <NoteAiSheet noteId={noteId} text={opened.text} sheet={aiSheet} />
      </View>
    </NotePageActionsProvider>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  text: { ...screenColumn, flex: 1 },
})
