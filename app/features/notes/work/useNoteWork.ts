import { useCanSync } from '@fendles/app/base/library/useClient'
import { hasFilingSucceeded } from '@fendles/app/parts/notes/progress/filingState'
import { useProgressByNote } from '@fendles/app/parts/notes/progress/useProgressByNote'
import { noteWork } from '@fendles/app/parts/notes/work/noteWork'
import { useWorkBanner } from '@fendles/app/parts/notes/work/useWorkBanner'
import type { Tidying } from '@fendles/app/parts/voice/createNoteRecorder'
import { useWritingWork } from '@fendles/app/parts/writing/writingWork'
import type { FilingProgress } from '@fendles/client/reads/fendles/filingProgress'
import { isInNote, type NoteFile } from '@fendles/client/reads/files/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { filedLine } from '@fendles/core/wording/filedLine'
import { useState } from 'react'
import { useRefilingProgress } from '../filing/useFilingAgain'

type Note = {
  filing: FilingProgress | null
  files: readonly NoteFile[]
  tidying: Tidying
  /** The sheet of the writing tools is open. It shows their progress itself. */
  isToolSheetOpen: boolean
}

/** The work in progress that the open note's bar shows. */
export function useNoteWork(noteId: NoteId, note: Note): ReturnType<typeof useWorkBanner> {
  const { filing, files, tidying, isToolSheetOpen } = note
  const { running, proposal } = useWritingWork(noteId)
  const refilingProgress = useRefilingProgress(noteId, filing)
  const progress = useProgressByNote().get(noteId) ?? refilingProgress
  // Pictures that were deleted from the text again are no longer uploaded.
  const uploads = useUploads(files.filter(isInNote))
  const upload = useCanSync() ? uploads : undefined
  const tool = isToolSheetOpen ? null : running?.action
  return useWorkBanner(noteWork({ tool, isTidying: tidying === 'under way', upload, progress }), {
    tool: proposal?.kind === 'answer' ? 'Done' : null,
    tidying: tidying === 'done' ? 'Cleaned up' : null,
    upload: files.some((file) => file.upload !== null) ? null : 'Uploaded',
    filing: filing && filedWording(filing),
  })
}

function filedWording(filing: FilingProgress): string | null {
  if (!hasFilingSucceeded(filing)) return null
  const names = filing.fendles.map(({ name }) => name)
  return names.length > 0 ? filedLine(names) : 'Sorted'
}

function useUploads(files: readonly NoteFile[]): { done: number; total: number } {
  const [counted, setCounted] = useState<ReadonlySet<string>>(new Set())
  const waiting = files.filter(({ upload }) => upload === 'waiting').map(({ id }) => id)
  const hasNewUploads = waiting.some((id) => !counted.has(id))
  // When new uploads start after all earlier ones have ended, start counting from zero.
  if (hasNewUploads) {
    const isUnderWay = files.some(({ id, upload }) => upload === 'waiting' && counted.has(id))
    setCounted(new Set([...(isUnderWay ? counted : []), ...waiting]))
  }
  return { done: counted.size - waiting.length, total: counted.size }
}
