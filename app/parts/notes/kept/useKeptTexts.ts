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
import { showMessage } from '../../../base/frame/appMessage'
import { askDecision } from '../../../base/frame/askDecision'
import { openNote } from '../../../base/frame/navigation/openNote'
import { succeedsOrTells } from '../../../base/frame/succeedsOrTells'
import { useClient } from '../../../base/library/useClient'
import { useRead } from '../../../base/library/useRead'

/** What the person typed in others' notes and may not put there any more; of one note, or all. */
export function useKeptTexts(noteId?: NoteId) {
  const client = useClient()
  const { userId } = client
  const { data: texts } = useRead(userId && keptTextsRead(userId, noteId), keptTextsOf)
  return {
    texts,
    async keep(text: KeptText): Promise<void> {
      const keeping = client.write(keepTextAsOwnNote, text)
      const failed = failure({ verb: 'keep', object: 'your words', still: 'still here' })
      if (!(await succeedsOrTells(keeping, failed))) return
      const id = await keeping
      const action = { label: 'Open', onPress: () => openNote(id) }
      showMessage({ kind: 'receipt', text: 'Kept as your own note', action })
    },
    discard(text: KeptText): void {
      askDecision(ASK_DISCARD, () => {
        const failed = failure({ verb: 'discard', object: 'these words' })
        void succeedsOrTells(client.write(discardKeptText, text), failed)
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
