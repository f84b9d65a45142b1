import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { leaveScreen } from '@fendles/app/base/frame/navigation/leaveScreen'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useRead } from '@fendles/app/base/library/useRead'
import { ScreenReady } from '@fendles/app/base/reports/ScreenReady'
import { NoteEditorCore } from '@fendles/app/parts/editor/NoteEditorCore'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import { NotePageSections } from '@fendles/app/parts/editor/sections/NotePageSections'
import { NotePageSectionsProvider } from '@fendles/app/parts/editor/sections/useNotePageSection'
import { useOpenedNote } from '@fendles/app/parts/editor/useOpenedNote'
import { useReadingTextSize } from '@fendles/app/parts/editor/useReadingTextSize'
import { NoteFiles } from '@fendles/app/parts/files/NoteFiles'
import { replaceFilesByCaptions } from '@fendles/app/parts/files/storePastedFiles'
import { NoteNavBar } from '@fendles/app/parts/notes/NoteNavBar'
import { noteDateLine } from '@fendles/app/parts/notes/noteDateLine'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import { PeopleHere } from '@fendles/app/parts/sharing/PeopleHere'
import { peopleOfNoteRead } from '@fendles/client/reads/sharing/people'
import type { SharedNote } from '@fendles/client/reads/sharing/whoseNote'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { dedupePeople } from '@fendles/core/sharing/people'
import { firstNameOf } from '@fendles/core/sharing/sharingWording'
import { Ground } from '@fendles/design/Ground'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { NoteWithCards } from '../cards/NoteWithCards'
import { PlaybackStrip } from '../recordings/PlaybackStrip'
import { useNoteRecordings } from '../recordings/useNoteRecordings'
import { useNoteOptions } from '../useNoteOptions'
import { useTextMessages } from '../useTextMessages'
import { KeptTextLines } from './KeptTextLines'
import { MemberLine } from './MemberLine'
import { SharedNoteMenu } from './SharedNoteMenu'
import { SharedNoteTools } from './SharedNoteTools'
import { showLine } from './showLine'
import { shownTitle } from './shownTitle'
import { useChangesNews } from './useChangesNews'
import { useCopyIntoMyNotes } from './useCopyIntoMyNotes'
import { useNewReadersNews } from './useNewReadersNews'
import { useNoteChanges } from './useNoteChanges'

type Props = {
  noteId: NoteId
  note: SharedNote
  /** The search query that led to this note. The note opens at the best match. */
  find?: string
}

/** The page of another person's note. It has the text, files and recordings, but no cards. */
export function SharedNotePage({ noteId, note, find }: Props) {
  const editor = useRef<NoteEditorHandle>(null)
  const [sections] = useState(() => new NotePageSections())
  const [isMoreOpen, setMoreOpen] = useState(false)
  const zone = useActiveTimezone()
  const opened = useOpenedNote(noteId)
  const people = useRead(peopleOfNoteRead(noteId), dedupePeople)
  const changes = useNoteChanges(noteId, { document: opened.document, people: people.data })
  const recordings = useNoteRecordings(noteId)
  const copying = useCopyIntoMyNotes(noteId, { editor, document: opened.document })
  const { textSize, textScale, setTextSize } = useReadingTextSize()
  const textState = useTextMessages(noteId, editor, { find })
  const { tools, isWriting, scrolled, textHeight, files } = textState
  const status = opened.snapshot?.status
  const mayWrite = note.role === 'editor'
  const noteOptions = useNoteOptions(noteDateLine(note.createdAt, zone) ?? '', {
    initialPlace: textState.initialPlace,
    textScale,
    areSectionsKnown: [people, recordings, files].every((read) => read.isFetched || read.isError),
    mayWrite,
  })
  const changesNews = useChangesNews(noteId, {
    marks: changes.marks,
    people: people.data,
    onShow: (line) => showLine(editor, opened.document, line),
  })
  const getTitle = () => shownTitle(opened.document)
  const newReaders = useNewReadersNews(noteId, getTitle)
  const showPeople = () =>
    openPeople({
      target: { kind: 'note', id: noteId },
      name: getTitle(),
      presence: opened.presence,
    })

  function hear(message: PageMessage): void {
    textState.hear(message)
    if (message.type === 'update') newReaders.onTyping()
    if (message.type !== 'paste' && message.type !== 'store-files') return
    if (message.type === 'store-files' && opened.text) {
      replaceFilesByCaptions(opened.text, new Set(message.files.map(({ id }) => id)))
    }
    const owner = firstNameOf(note.owner.name)
    showMessage({ kind: 'failure', text: `Only ${owner} can add files to this note` })
  }

  return (
    <View style={styles.page} testID="shared-note-page">
      <Ground />
      <PageTitle title={note.title || (opened.document ? getTitle() : '')} />
      <ScreenReady ready={textHeight !== null} />
      <NoteWithCards
        noteId={noteId}
        hasCards={false}
        bar={
          <>
            <NoteNavBar
              title={copying.busy ?? (scrolled === 'past title' ? note.title : null)}
              edge={scrolled !== 'not'}
              news={newReaders.news || (scrolled !== 'past title' && !copying.busy && changesNews)}
              onBack={() => leaveScreen('/')}
              onDone={textState.onDone}
              onMore={() => setMoreOpen(true)}
            >
              <PeopleHere noteId={noteId} getTitle={getTitle} presence={opened.presence} />
            </NoteNavBar>
            <PlaybackStrip noteId={noteId} />
          </>
        }
        isWriting={isWriting}
        textHeight={textHeight}
        onStopWriting={() => editor.current?.blur()}
        onShow={(range) => editor.current?.show(range)}
        renderTools={(rail) =>
          status?.editable && <SharedNoteTools noteId={noteId} tools={tools} rail={rail} />
        }
      >
        <View style={styles.text}>
          <NoteEditorCore
            ref={editor}
            noteId={noteId}
            opened={opened}
            noteOptions={noteOptions}
            sections={sections}
            files={textState.filesInText}
            changes={changes.shown}
            {...(status?.editable && tools.covered)}
            onMessage={hear}
            onFailure={(text) => showMessage({ kind: 'failure', text })}
          />
        </View>
      </NoteWithCards>
      <NotePageSectionsProvider value={sections}>
        <MemberLine
          note={note}
          isReadOnlyNow={status?.readOnlyReason === 'reader_now'}
          onPress={showPeople}
        />
        <KeptTextLines noteId={noteId} />
        <NoteFiles noteId={noteId} />
      </NotePageSectionsProvider>
      <SharedNoteMenu
        visible={isMoreOpen}
        onClose={() => setMoreOpen(false)}
        textSize={textSize}
        onTextSize={setTextSize}
        onPeople={showPeople}
        onCopy={copying.copy}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  text: { ...screenColumn, flex: 1 },
})
