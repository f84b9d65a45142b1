import { type NoteId, newId } from '@fendles/core/ids/recordId'
import type * as Y from 'yjs'
import type { LibrarySession } from '../sync/libraryWorker'
import type { TextUpdate } from '../writes/note-document/storedDocument'
import { runWrite, type WriteContext } from '../writes/runWrite'
import { type KeptReason, keepTypedText } from './keptText'
import { type StoredNoteAccess, whyNotSent } from './noteAccess'

type Options = Pick<LibrarySession, 'db' | 'userId' | 'onError'> & { noteId: NoteId }

type ReplacedDocument = {
  document: Y.Doc
  typedUnder: StoredNoteAccess
  /** Used if typing could still be sent under the current access. */
  reason: KeptReason
  /** Earlier typing, which belongs in the same kept text. */
  updates: Iterable<TextUpdate>
}

/** The editor may still send its last typing to a document that was replaced. Saves that typing as kept text. */
export function createLateTyping({ noteId, db, userId, onError }: Options) {
  let saving = Promise.resolve()
  return {
    keepFrom({ document, typedUnder, reason, updates }: ReplacedDocument): void {
      const kept = [...updates]
      const keep = async (ctx: WriteContext, updates: readonly TextUpdate[]) => {
        const currentReason = (await whyNotSent(ctx, noteId, typedUnder)) ?? reason
        await keepTypedText(ctx, { noteId, reason: currentReason, document, updates })
      }
      document.on('update', (bytes: Uint8Array) => {
        kept.push({ id: newId(), bytes })
        const updates = [...kept]
        saving = saving
          .then(() => runWrite(db, keep, [updates], { userId }))
          .catch((error) => onError('keeping text of a shared note', error))
      })
    },

    /** Settles when all late typing so far has been saved. */
    whenSaved: () => saving,
  }
}
