import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import { noteToolButtons } from '@fendles/app/parts/editor/tools/noteToolButtons'
import type { NoteToolsState } from '@fendles/app/parts/editor/tools/useNoteTools'
import { openSpokenNote } from '@fendles/app/parts/voice/openSpokenNote'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import { VoiceRecorder } from '@fendles/app/parts/voice/VoiceRecorder'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { ReactNode, RefObject } from 'react'
import type { Rail } from '../cards/rail/useRail'
import { FloatingTools } from './FloatingTools'
import { useSelectionTask } from './useSelectionTask'

type Props = {
  noteId: NoteId
  editor: RefObject<NoteEditorHandle | null>
  tools: NoteToolsState
  voice: RecorderOnScreen
  onAddFiles(): void
  onAiActions(): void
  /** Shown on the AI button while there is something new to see. */
  offerDot: ReactNode
  rail: Rail
}

/** The toolbar of the person's own notes. */
export function NoteTools({ noteId, editor, tools, voice, rail, ...rest }: Props) {
  const client = useClient()
  const buttons = noteToolButtons({
    ...rest,
    tools,
    onMakeTask: useSelectionTask(noteId, editor),
    onRecord: () => voice.start(() => openSpokenNote(client, noteId)),
  })
  return (
    <FloatingTools
      noteId={noteId}
      tools={tools}
      buttons={buttons}
      recorder={voice.state && <VoiceRecorder {...voice} state={voice.state} />}
      rail={rail}
    />
  )
}
