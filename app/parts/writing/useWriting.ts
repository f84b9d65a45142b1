import type { LibraryReader } from '@fendles/client/database/port'
import { readUnfinishedNote } from '@fendles/client/writes/notes/unfinishedNote'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { useIsFocused } from 'expo-router'
import { useEffect, useEffectEvent } from 'react'
import { useClient } from '../../base/library/useClient'
import type { AiProposal } from './aiProposal'
import type { WritingRequest } from './runWritingTool'
import type { NoteAiSheetState } from './useNoteAiSheet'
import { endWriting, followPage, followSheet, startWriting, useWritingWork } from './writingWork'

type Options = {
  run(request: WritingRequest): Promise<AiProposal>
  /** Reopens the note if its page isn't in front. */
  goBack(): void
}

/** Runs writing tools on a note. They keep running if the AI sheet is closed. */
export function useWriting(noteId: NoteId, { run, goBack }: Options) {
  const { db } = useClient()
  useEffect(() => followSheet(noteId), [noteId])
  const isThere = () => isNoteThere(db, noteId)
  return {
    ...useWritingWork(noteId),
    start: (request: WritingRequest) =>
      void startWriting(noteId, { request, work: () => run(request), isThere, goBack }),
    end: () => endWriting(noteId),
  }
}

async function isNoteThere(db: LibraryReader, noteId: NoteId): Promise<boolean> {
  const saved = await db.get(Sql`SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL`, [noteId])
  return saved !== null || (await readUnfinishedNote(db))?.noteId === noteId
}

/** Reopens the sheet if the person wants to see a result that arrived after it was closed. */
export function useLateAnswers(noteId: NoteId | null, sheet: NoteAiSheetState): void {
  const isFocused = useIsFocused()
  const open = useEffectEvent(() => sheet.open({ isWriting: false }))
  useEffect(() => {
    if (isFocused && noteId !== null) return followPage(noteId, () => open())
  }, [isFocused, noteId])
}
