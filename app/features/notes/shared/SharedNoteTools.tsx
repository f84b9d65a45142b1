import { OverPage } from '@fendles/app/parts/editor/host/OverPage'
import { usePhoneEditorHost } from '@fendles/app/parts/editor/host/PhoneEditorProvider'
import { LinkSheet } from '@fendles/app/parts/editor/tools/LinkSheet'
import { sharedNoteToolButtons } from '@fendles/app/parts/editor/tools/noteToolButtons'
import type { NoteToolsState } from '@fendles/app/parts/editor/tools/useNoteTools'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { useSyncExternalStore } from 'react'
import type { Rail } from '../cards/rail/useRail'
import { FloatingTools } from '../tools/FloatingTools'

type Props = { noteId: NoteId; tools: NoteToolsState; rail: Rail }

/**
 * The toolbar of other people's notes. On phones, the editor covers the screens, so `OverPage` draws the tools over it.
 */
export function SharedNoteTools({ noteId, tools, rail }: Props) {
  const host = usePhoneEditorHost()
  const isDrawn = useSyncExternalStore(host.subscribe, host.getSnapshot)?.isDrawn ?? false
  const isShown = useIsFocused() && isDrawn
  return (
    <>
      {isShown && (
        <OverPage>
          <FloatingTools
            tools={tools}
            buttons={sharedNoteToolButtons(tools)}
            recorder={null}
            rail={rail}
          />
        </OverPage>
      )}
      <LinkSheet noteId={noteId} link={tools.link} />
    </>
  )
}
