import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { type ReactNode, useSyncExternalStore } from 'react'
import { OverPage } from '../../../parts/editor/host/OverPage'
import { usePhoneEditorHost } from '../../../parts/editor/host/PhoneEditorProvider'
import { LinkSheet } from '../../../parts/editor/tools/LinkSheet'
import type { ToolMark } from '../../../parts/editor/tools/toolMark'
import type { NoteToolsState } from '../../../parts/editor/tools/useNoteTools'
import type { Rail } from '../cards/rail/useRail'
import { FloatingTools } from './FloatingTools'

type Props = {
  noteId: NoteId
  tools: NoteToolsState
  marks: readonly ToolMark[]
  /** In place of the marks, while somebody records. */
  recorder: ReactNode
  /** The note's cards, which cover the tools as they are pulled up. */
  rail: Rail
}

/** What floats over the words of a note: its pill of tools, and the panel in the keyboard's place. */
export function NoteTools({ noteId, tools, rail, ...face }: Props) {
  const host = usePhoneEditorHost()
  const isDrawn = useSyncExternalStore(host.subscribe, host.getSnapshot)?.isDrawn ?? false
  const isShown = useIsFocused() && isDrawn
  return (
    <>
      {isShown && (
        <OverPage>
          <FloatingTools tools={tools} rail={rail} {...face} />
        </OverPage>
      )}
      <LinkSheet noteId={noteId} link={tools.link} />
    </>
  )
}
