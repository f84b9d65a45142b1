import type { RelatedNote } from '@fendles/client/reads/relatedNotes'
import { acceptMerge, MergeGoneError, undoMerge } from '@fendles/client/writes/notes/noteMerges'
import { clearNotePair, setNotePair, undoNotePair } from '@fendles/client/writes/notes/notePairs'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { decision } from '@fendles/core/wording/decision'
import { failure } from '@fendles/core/wording/failure'
import { haptic } from '@fendles/design/motion/haptics'
import { useState } from 'react'
import { showMessage } from '../../../../base/frame/appMessage'
import { askDecision } from '../../../../base/frame/askDecision'
import { changeWithUndo } from '../../../../base/frame/changeWithUndo'
import { openNote } from '../../../../base/frame/navigation/openNote'
import type { RefreshResult } from '../../../../base/library/refreshClient'
import { sentAndDownloaded } from '../../../../base/library/sentAndDownloaded'
import { useClient } from '../../../../base/library/useClient'
import { network } from '../../../../base/platform/network'
import { mergeQuestion } from './mergeQuestion'

export type RelatedActions = ReturnType<typeof useRelatedActions>

/** What a person does to a note and one that belongs with it. */
export function useRelatedActions(noteId: NoteId) {
  const client = useClient()
  const [mergingId, setMergingId] = useState<string | null>(null)

  function setPair(otherNoteId: NoteId, kind: 'linked' | 'not_related', did: string) {
    void changeWithUndo({
      change: () => client.write(setNotePair, { noteId, otherNoteId, kind }),
      undo: (change) => client.write(undoNotePair, change),
      did,
      failed: NOT_SAVED,
    })
  }

  function unlink(otherNoteId: NoteId) {
    void changeWithUndo({
      change: () => client.write(clearNotePair, { noteId, otherNoteId, kind: 'linked' }),
      undo: async (change) => change && client.write(undoNotePair, change),
      did: 'Notes unlinked',
      failed: NOT_SAVED,
    })
  }

  /** The server puts the notes together, so it has to have the latest words of both. */
  async function merge(mergeId: string): Promise<void> {
    setMergingId(mergeId)
    await changeWithUndo({
      change: async () => {
        const { kind } = await sentAndDownloaded(client)
        if (kind !== 'updated') throw new NotInStepError(kind)
        await client.write(acceptMerge, mergeId)
        haptic('sheetCommit')
      },
      undo: async () => {
        await client.write(undoMerge, mergeId)
        if (!network.isOnline()) showMessage({ kind: 'receipt', text: APART_LATER })
      },
      did: 'Merged',
      failed: mergeFailure,
    })
    setMergingId(null)
  }

  return {
    mergingId,
    open: (other: RelatedNote) => openNote(other.id),
    link: (other: RelatedNote) => setPair(other.id, 'linked', 'Notes linked'),
    unlink: (other: RelatedNote) => unlink(other.id),
    part: (other: RelatedNote) => setPair(other.id, 'not_related', 'Removed from related'),
    merge(other: RelatedNote) {
      const { merge: proposal } = other
      if (!proposal) return
      const question = mergeQuestion(displayTitleOf(other), {
        keepsOther: proposal.keptNoteId === other.id,
      })
      askDecision(decision(question), () => void merge(proposal.id))
    },
  }
}

const NOT_SAVED = failure({ verb: 'save', object: 'that' })
const APART_LATER = 'They come apart once you’re online'

class NotInStepError extends Error {
  override name = 'NotInStepError'

  constructor(readonly why: Exclude<RefreshResult['kind'], 'updated'>) {
    super(`The server doesn't have the notes as they are here: ${why}.`)
  }
}

const WHY_NOT_IN_STEP = {
  offline: 'you’re offline',
  not_answering: 'the server doesn’t answer',
  unsent_left: 'your latest changes are still on their way',
}

function mergeFailure(error: unknown): string {
  const wording = { verb: 'merge', object: 'these notes' }
  if (error instanceof NotInStepError) {
    return failure({ ...wording, still: WHY_NOT_IN_STEP[error.why] })
  }
  if (error instanceof MergeGoneError) {
    return failure({ ...wording, still: 'the suggestion is gone' })
  }
  return failure(wording)
}
