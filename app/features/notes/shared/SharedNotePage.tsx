import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { sharedNoteToolButtons } from '@fendles/app/parts/editor/tools/noteToolButtons'
import { NoteFiles } from '@fendles/app/parts/files/NoteFiles'
import { replaceFilesByCaptions } from '@fendles/app/parts/files/storePastedFiles'
import { noteDateLine } from '@fendles/app/parts/notes/noteDateLine'
import { openPeople } from '@fendles/app/parts/sharing/openSharing'
import type { SharedNote } from '@fendles/client/reads/sharing/whoseNote'
import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import type { NoteId } from '@fendles/core/ids/recordId'
import { firstNameOf } from '@fendles/core/sharing/sharingWording'
import { NoteFrame } from '../NoteFrame'
import { NotePageBar } from '../NotePageBar'
import { FloatingTools } from '../tools/FloatingTools'
import { useNoteFrame } from '../useNoteFrame'
import { KeptTextLines } from './KeptTextLines'
import { MemberLine } from './MemberLine'
import { SharedNoteMenu } from './SharedNoteMenu'
import { useCopyIntoMyNotes } from './useCopyIntoMyNotes'

type Props = {
  noteId: NoteId
  note: SharedNote
  /** The search query that led to this note. The note opens at the best match. */
  find?: string
}

/** The page of another person's note. It has the text, files and recordings, but no cards. */
export function SharedNotePage({ noteId, note, find }: Props) {
  const zone = useActiveTimezone()
  const frame = useNoteFrame(noteId, {
    title: note.title,
    dateLine: noteDateLine(note.createdAt, zone) ?? '',
    mayWrite: note.role === 'editor',
    find,
  })
  const { editor, opened, tools } = frame
  const copying = useCopyIntoMyNotes(noteId, { editor, document: opened.document })
  const status = opened.snapshot?.status
  const showPeople = () =>
    openPeople({
      target: { kind: 'note', id: noteId },
      name: frame.getTitle(),
      presence: opened.presence,
    })

  function refuseFiles(message: PageMessage): void {
    if (message.type !== 'paste' && message.type !== 'store-files') return
    if (message.type === 'store-files' && opened.text) {
      replaceFilesByCaptions(opened.text, new Set(message.files.map(({ id }) => id)))
    }
    const owner = firstNameOf(note.ownerName)
    showMessage({ kind: 'failure', text: `Only ${owner} can add files to this note` })
  }

  return (
    <NoteFrame
      frame={frame}
      bar={<NotePageBar frame={frame} busy={copying.busy} />}
      hasCards={false}
      onMessage={refuseFiles}
      renderTools={
        status?.editable
          ? (rail) => (
              <FloatingTools
                noteId={noteId}
                tools={tools}
                buttons={sharedNoteToolButtons(tools)}
                rail={rail}
              />
            )
          : undefined
      }
    >
      <MemberLine
        note={note}
        isReadOnlyNow={status?.readOnlyReason === 'reader_now'}
        onPress={showPeople}
      />
      <KeptTextLines noteId={noteId} />
      <NoteFiles noteId={noteId} />
      <SharedNoteMenu {...frame.menu} onPeople={showPeople} onCopy={copying.copy} />
    </NoteFrame>
  )
}
