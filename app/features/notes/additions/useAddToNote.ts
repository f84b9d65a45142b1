import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { addToNote, undoAddToNote } from '@fendles/client/writes/notes/addToNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'
import { rememberUndoOffer } from './undoOffer'

/** `offerId` is set if the server had offered to add the text. */
export function useAddToNote(noteId: NoteId) {
  const client = useClient()
  return async (text: string, { offerId }: { offerId?: string } = {}): Promise<void> => {
    if (text === '') return
    haptic('tilePress')
    const added = await changeWithMessage({
      change: () => client.write(addToNote, { noteId, offerId, text }),
      undo: (addition) => client.write(undoAddToNote, addition),
      did: 'Added to your note',
      failed: failure({ verb: 'add', object: 'that to your note' }),
    })
    if (added) rememberUndoOffer()
  }
}
