import {
  filingProgressOf,
  noteFilingProgressRead,
} from '@fendles/client/reads/fendles/filingProgress'
import type { NotePageRow } from '@fendles/client/reads/notes/notePage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { SparklesIcon } from '@fendles/design/glyphs/icons'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useRead } from '../../base/library/useRead'
import { noteDateLineWithState } from '../../parts/notes/noteDateLine'
import { WorkBanner } from '../../parts/notes/work/WorkBanner'
import { useNoteRecorder } from '../../parts/voice/useNoteRecorder'
import { useNoteAiSheet } from '../../parts/writing/useNoteAiSheet'
import { NoteMenu } from './actions/NoteMenu'
import { useSavedNoteActions } from './actions/useSavedNoteActions'
import { endUndoOffer } from './additions/undoOffer'
import { BarCapsule } from './BarCapsule'
import type { NoteCardKind } from './cards/noteCardKinds'
import { useFollowMerge } from './cards/related/useFollowMerge'
import { NoteFrame } from './NoteFrame'
import { NotePageBar } from './NotePageBar'
import { NoteSections } from './NoteSections'
import { NotePageActionsProvider, useNotePageRegistry } from './pageActions'
import { NoteTools } from './tools/NoteTools'
import { useNoteEditor } from './useNoteEditor'
import { useNoteFrame } from './useNoteFrame'
import { useRetryAfterTyping } from './useRetryAfterTyping'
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
  const zone = useActiveTimezone()
  const page = useNotePageRegistry()
  const filing = useRead(noteFilingProgressRead(noteId), filingProgressOf)
  const voice = useNoteRecorder()
  const frame = useNoteFrame(noteId, {
    title: note?.title ?? null,
    dateLine: note ? noteDateLineWithState(note, zone) : null,
    mayWrite: true,
    reads: [filing],
    find,
    seekSource: page.actions.seekSource,
  })
  const { editor, opened, getTitle, tools, isWriting } = frame
  const badge = opened.snapshot?.status.badge
  const isUnsent = badge === 'saving' || badge === 'offline'
  useFollowMerge(noteId, { isWriting: isWriting || isUnsent })
  const savedActions = useSavedNoteActions(noteId, editor, voice.recorder)
  const aiSheet = useNoteAiSheet(editor)
  const work = useNoteWork(noteId, {
    filing: filing.data,
    files: frame.files.data,
    tidying: voice.tidying,
    isToolSheetOpen: aiSheet.isOpen,
  })
  const capsule = useOfferCapsule(noteId, {
    isSheetOpen: aiSheet.isOpen,
    // The bar shows work in progress in the capsule's place.
    isWorking: savedActions.busy !== null || work !== null,
  })
  const retryAfterTyping = useRetryAfterTyping(noteId)
  const { marks, handleMessage, addFiles } = useNoteEditor(frame, {
    onTyping() {
      capsule.dismiss()
      endUndoOffer()
      retryAfterTyping()
    },
  })

  function openAiSheet(): void {
    capsule.dismiss()
    aiSheet.open({ isWriting })
    tools.closePanel()
  }

  const offer = capsule.text && (
    <BarCapsule
      text={capsule.text}
      hint="Opens AI actions"
      glyph={SparklesIcon}
      onPress={openAiSheet}
      testID="offer-capsule"
    />
  )
  return (
    <NotePageActionsProvider value={page}>
      <NoteFrame
        frame={frame}
        bar={
          <NotePageBar
            frame={frame}
            busy={savedActions.busy}
            news={work ? <WorkBanner {...work} /> : offer}
            isRecording={voice.state !== null}
          />
        }
        opensOn={opensOn}
        marks={marks}
        onMessage={handleMessage}
        renderTools={(rail) => (
          <NoteTools
            noteId={noteId}
            editor={editor}
            tools={tools}
            voice={voice}
            onAddFiles={addFiles}
            onAiActions={openAiSheet}
            offerDot={capsule.dot && <OfferDot {...capsule.dot} />}
            rail={rail}
          />
        )}
      >
        <NoteSections frame={frame} note={note} filing={filing} voice={voice} />
        <NoteMenu
          noteId={noteId}
          note={note}
          getTitle={getTitle}
          saved={savedActions}
          {...frame.menu}
        />
        <NoteAiSheet noteId={noteId} text={opened.text} sheet={aiSheet} />
      </NoteFrame>
    </NotePageActionsProvider>
  )
}
