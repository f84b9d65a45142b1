import { askDecision } from '@fendles/app/base/frame/askDecision'
import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import {
  type ConfirmedMerge,
  mergeAccessLine,
  mergeFailure,
  mergeNotes,
  undoNoteMerge,
} from '@fendles/app/parts/notes/mergeNotes'
import type { RelatedNote } from '@fendles/client/reads/notes/relatedNotes'
import { clearNotePair, setNotePair, undoNotePair } from '@fendles/client/writes/notes/notePairs'
import type { NoteId } from '@fendles/core/ids/recordId'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { withoutTrailing } from '@fendles/core/values/withoutTrailing'
import { decision } from '@fendles/core/wording/decision'
import { haptic } from '@fendles/design/motion/haptics'
import { useState } from 'react'

export type RelatedActions = ReturnType<typeof useRelatedActions>

export function useRelatedActions(noteId: NoteId) {
  const client = useClient()
  const [mergingId, setMergingId] = useState<string | null>(null)

  function setPair(otherNoteId: NoteId, kind: 'linked' | 'not_related', did: string) {
    void changeWithMessage({
      change: () => client.write(setNotePair, { noteId, otherNoteId, kind }),
      undo: (change) => client.write(undoNotePair, change),
      did,
    })
  }

  function unlink(otherNoteId: NoteId) {
    void changeWithMessage({
      change: () => client.write(clearNotePair, { noteId, otherNoteId, kind: 'linked' }),
      undo: async (change) => change && client.write(undoNotePair, change),
      did: 'Notes unlinked',
    })
  }

  async function askToMerge(other: RelatedNote): Promise<void> {
    const { merge: proposal } = other
    if (!proposal) return
    const keepsOther = proposal.keptNoteId === other.id
    const [keptId, foldedId] = keepsOther ? [other.id, noteId] : [noteId, other.id]
    const pair = { keptId, foldedId }
    const shownAccessLine = await mergeAccessLine(client, pair)
    const asked = mergeQuestion(displayTitleOf(other), { keepsOther, access: shownAccessLine })
    const { question } = asked
    askDecision(
      decision(asked),
      () => void merge({ id: proposal.id, question, shownAccessLine, ...pair }),
    )
  }

  async function merge(asked: ConfirmedMerge): Promise<void> {
    setMergingId(asked.id)
    await changeWithMessage({
      change: async () => {
        await mergeNotes(client, asked)
        haptic('sheetCommit')
      },
      undo: () => undoNoteMerge(client, asked.id),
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
    markUnrelated: (other: RelatedNote) => setPair(other.id, 'not_related', 'Removed from related'),
    merge: (other: RelatedNote) => void succeedsOrShowsError(askToMerge(other), mergeFailure),
  }
}

function mergeQuestion(
  otherTitle: string,
  { keepsOther, access }: { keepsOther: boolean; access: string | null },
) {
  // An untitled note may be named by its first sentence. Remove that sentence's full stop, because the name is quoted
  // in the middle of another sentence.
  const other = `“${withoutTrailing(otherTitle, '.')}”`
  const what = keepsOther
    ? `Words from both go into ${other}. This note is deleted.`
    : `Words from both go into this note. ${other} is deleted.`
  return {
    question: 'Merge these two notes',
    body: access === null ? what : `${what} ${access}`,
    confirm: 'Merge',
  }
}
