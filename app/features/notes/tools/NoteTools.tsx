import { useClient } from '@fendles/app/base/library/useClient'
import { OverPage } from '@fendles/app/parts/editor/host/OverPage'
import { usePhoneEditorHost } from '@fendles/app/parts/editor/host/PhoneEditorProvider'
import type { NoteEditorHandle } from '@fendles/app/parts/editor/NoteOnPage'
import { LinkSheet } from '@fendles/app/parts/editor/tools/LinkSheet'
import { noteToolButtons } from '@fendles/app/parts/editor/tools/noteToolButtons'
import type { NoteToolsState } from '@fendles/app/parts/editor/tools/useNoteTools'
import { openSpokenNote } from '@fendles/app/parts/voice/openSpokenNote'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import { VoiceRecorder } from '@fendles/app/parts/voice/VoiceRecorder'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { type ReactNode, type RefObject, useSyncExternalStore } from 'react'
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
  /** The rail of the note's cards, which covers the tools when it is pulled up. */
  rail: Rail
}

/**
 * The toolbar of the person's own notes. On phones, the editor covers the screens, so `OverPage` draws the tools over
 * it.
 */
export function NoteTools({ noteId, editor, tools, voice, rail, ...rest }: Props) {
  const client = useClient()
  const host = usePhoneEditorHost()
  const isDrawn = useSyncExternalStore(host.subscribe, host.getSnapshot)?.isDrawn ?? false
  const isShown = useIsFocused() && isDrawn
  const buttons = noteToolButtons({
    ...rest,
    tools,
    onMakeTask: useSelectionTask(noteId, editor),
    onRecord: () => voice.start(() => openSpokenNote(client, noteId)),
  })
  return (
    <>
      {isShown && (
        <OverPage>
          <FloatingTools
            tools={tools}
            buttons={buttons}
            recorder={voice.state && <VoiceRecorder {...voice} state={voice.state} />}
            rail={rail}
          />
        </OverPage>
      )}
      <LinkSheet noteId={noteId} link={tools.link} />
    </>
  )
}
