import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { accessLine } from '@fendles/app/parts/fendles/accessLine'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { receipt } from '@fendles/core/wording/receipt'
import { isBegun } from './isBegun'
import { openReadableDraft } from './openReadableDraft'

/**
 * Opens the draft of a new note, to fill it with content. If the draft already has other content, it is first saved as
 * a note, unless `canContinue` returns true for it.
 */
export async function openDraftFor(
  client: LibraryClient,
  canContinue: (draft: NoteDraft) => boolean,
): Promise<NoteDraft> {
  const { draft, save } = await openReadableDraft(client)
  if (!isBegun(draft) || canContinue(draft)) return draft
  const { noteId } = draft
  const after = draft.getChoice().fendleIds
  const access = await accessLine(client, [{ noteId, before: null, after }])
  // No need to wait for the editor. Letters that it still holds are added to the saved note.
  await save({ finishTyping: async () => {} })
  showMessage({
    kind: 'receipt',
    text: [receipt({ did: 'Saved your unfinished note' }), access].filter(Boolean).join('. '),
    action: { label: 'Open', onPress: () => openNote(noteId) },
    // The text begins at the top.
    side: 'foot',
  })
  return (await openReadableDraft(client)).draft
}
