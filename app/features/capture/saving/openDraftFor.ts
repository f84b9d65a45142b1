import { showMessage } from '@fendles/app/base/frame/appMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { getQuickAddBox } from '@fendles/app/parts/capture/quickAddBox'
import { fendleNamer } from '@fendles/app/parts/fendles/fendleReads'
import { fileWithUndo } from '@fendles/app/parts/notes/filing/fileWithUndo'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { isPrivateFendle } from '@fendles/client/reads/sharing/isPrivateFendle'
import { NOTHING_CHOSEN } from '@fendles/client/writes/notes/unfinishedNote'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { receipt } from '@fendles/core/wording/receipt'
import { isBegun } from './isBegun'
import { openReadableDraft } from './openReadableDraft'

/**
 * Opens the draft of a new note, to fill it with content. If the draft already has other content, it is first saved as
 * a note, unless `canContinue` returns true for it. The person hasn't finished that note, so it isn't put on fendles
 * that others see. They can do so from the message.
 */
export async function openDraftFor(
  client: LibraryClient,
  canContinue: (draft: NoteDraft) => boolean,
): Promise<NoteDraft> {
  const { draft, save } = await openReadableDraft(client)
  if (!isBegun(draft) || canContinue(draft)) return draft
  const withheld = await withholdFromOthers(client, draft)
  // No need to wait for the editor. Letters that it still holds are added to the saved note.
  await save({ finishTyping: async () => {} })
  await tellUnfinishedSaved(client, draft.noteId, withheld)
  return (await openReadableDraft(client)).draft
}

/** Call this if the person has left before the draft was shown. Saves it, or clears its fendle if it is still empty. */
export async function saveUnseenDraft(client: LibraryClient): Promise<void> {
  // The draft is visible in the box for a new note.
  if (getQuickAddBox()?.kind === 'note') return
  const draft = await openDraftFor(client, () => false)
  // Otherwise the choices for this empty note would apply to the next one.
  draft.choose(NOTHING_CHOSEN)
}

/** Takes the draft off all fendles that others see, and returns these. */
export async function withholdFromOthers(
  client: LibraryClient,
  draft: NoteDraft,
): Promise<FendleId[]> {
  const { fendleIds } = draft.getChoice()
  const withheld: FendleId[] = []
  for (const id of fendleIds) if (!(await isPrivateFendle(client, id))) withheld.push(id)
  if (withheld.length > 0) {
    draft.choose({ fendleIds: fendleIds.filter((id) => !withheld.includes(id)) })
  }
  return withheld
}

/** Offers to put the note on the `withheld` fendles. */
export async function tellUnfinishedSaved(
  client: LibraryClient,
  noteId: NoteId,
  withheld: readonly FendleId[],
): Promise<void> {
  showMessage({
    kind: 'receipt',
    text: receipt({ did: 'Saved your unfinished note' }),
    action: await actionFor(client, noteId, withheld),
    // At the bottom, so that it doesn't cover the beginning of the new note.
    side: 'foot',
  })
}

async function actionFor(client: LibraryClient, noteId: NoteId, withheld: readonly FendleId[]) {
  const [first] = withheld
  if (!first) return { label: 'Open', onPress: () => openNote(noteId) }
  const { name } = (await fendleNamer(client.db))(first)
  return {
    label: withheld.length === 1 ? `Add to ${name}` : `Add to ${withheld.length} fendles`,
    onPress: () => fileWithUndo(client, { noteId, added: withheld, removed: [] }),
  }
}
