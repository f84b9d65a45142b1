import { showMessage } from '@fendles/app/base/frame/appMessage'
import { askDecision } from '@fendles/app/base/frame/askDecision'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import {
  discardKeptText,
  type KeptText,
  keepTextAsOwnNote,
  keptTextsOf,
  keptTextsRead,
} from '@fendles/client/note-text/keptText'
import type { NoteId } from '@fendles/core/ids/recordId'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'

/** Text the person typed in shared notes that no longer accept it. Covers all notes if `noteId` is missing. */
export function useKeptTexts(noteId?: NoteId) {
  const client = useClient()
  const { userId } = client
  const { data: texts } = useRead(userId && keptTextsRead(userId, noteId), keptTextsOf)
  return {
    texts,
    async keep(text: KeptText): Promise<void> {
      const keeping = client.write(keepTextAsOwnNote, text)
      const failed = failure({ verb: 'keep', object: 'your words', detail: 'still here' })
      if (!(await succeedsOrShowsError(keeping, failed))) return
      const id = await keeping
      const action = { label: 'Open', onPress: () => openNote(id) }
      showMessage({ kind: 'receipt', text: 'Kept as your own note', action })
    },
    discard(text: KeptText): void {
      askDecision(ASK_DISCARD, () => {
        const failed = failure({ verb: 'discard', object: 'these words' })
        void succeedsOrShowsError(client.write(discardKeptText, text), failed)
      })
    },
  }
}

const ASK_DISCARD = decision({
  question: 'Discard these words',
  body: 'They are only on this phone, and can’t be brought back.',
  confirm: 'Discard',
  destructive: true,
})
