import type { NoteId } from '@fendles/core/ids/recordId'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import type { AiProposal } from './aiProposal'
import type { WritingWish } from './runWritingTool'
import type { NoteAiSheetState } from './useNoteAiSheet'
import { endWriting, followPage, followSheet, startWriting, useWritingWork } from './writingWork'

type Options = {
  run(wish: WritingWish): Promise<AiProposal>
  /** Goes back to the note, once its page has gone. */
  goBack(): void
}

/** The writing tools in an open sheet. What they do goes on without it. */
export function useWriting(noteId: NoteId, { run, goBack }: Options) {
  useEffect(() => followSheet(noteId), [noteId])
  return {
    ...useWritingWork(noteId),
    start: (wish: WritingWish) =>
      void startWriting(noteId, { wish, work: () => run(wish), goBack }),
    end: () => endWriting(noteId),
  }
}

/** Lets an answer that comes late open the sheet on the note's page. */
export function useLateAnswers(noteId: NoteId | null, sheet: NoteAiSheetState): void {
  const isFocused = useIsFocused()
  const open = useEffectEvent(() => sheet.open({ isWriting: false }))
  useEffect(() => {
    if (isFocused && noteId !== null) return followPage(noteId, () => open())
  }, [isFocused, noteId])
}
