import type { FilingProgress } from '@fendles/client/reads/filingProgress'
import type { NoteFile } from '@fendles/client/reads/noteFiles'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useEffectEvent, useState } from 'react'
import { clockNow } from '../../../base/platform/clock'
import { useNoteWays } from '../../../parts/notes/way/useNoteWays'
import { useWritingWork } from '../../../parts/writing/writingWork'
import { useWayAgain } from '../filing/useFilingAgain'
import { doneWording, noteWork } from './noteWork'
import { nextWorkBanner, type WorkBanner } from './workBanner'

type Note = {
  filing: FilingProgress | null
  files: readonly NoteFile[]
  /** The sheet of the writing tools tells of them itself. */
  isToolSheetOpen: boolean
}

/** What the open note's bar tells of the work that goes on for it. */
export function useWorkBanner(
  noteId: NoteId,
  note: Note,
): { wording: string; isDone: boolean } | null {
  const { filing, files, isToolSheetOpen } = note
  const { running } = useWritingWork(noteId)
  const wayAgain = useWayAgain(noteId, filing)
  const way = useNoteWays().get(noteId) ?? wayAgain
  const work = noteWork({
    tool: (!isToolSheetOpen && running?.action) || null,
    upload: useUploads(files),
    way,
  })

  const [banner, setBanner] = useState<WorkBanner | null>(null)
  const update = useEffectEvent(() => setBanner((now) => nextWorkBanner(now, work, clockNow())))
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each change of the work
  useEffect(() => update(), [work?.wording])
  const nextAt = banner?.nextAt ?? null
  useEffect(() => {
    if (nextAt === null) return
    const timer = setTimeout(() => update(), Math.max(0, nextAt - clockNow()))
    return () => clearTimeout(timer)
  }, [nextAt])
  if (!banner) return null
  const { kind, isDone } = banner
  const fendleNames = filing?.fendles.map(({ name }) => name) ?? []
  return { wording: isDone ? doneWording(kind, fendleNames) : banner.wording, isDone }
}

/** Counts the files that were on their way since the note was opened. */
function useUploads(files: readonly NoteFile[]): { done: number; total: number } {
  const [seen, setSeen] = useState<ReadonlySet<string>>(new Set())
  const waiting = files.filter(({ upload }) => upload === 'waiting').map(({ id }) => id)
  const isNews = waiting.some((id) => !seen.has(id))
  // Those that came before are told of no more.
  if (isNews) {
    const isUnderWay = files.some(({ id, upload }) => upload === 'waiting' && seen.has(id))
    setSeen(new Set([...(isUnderWay ? seen : []), ...waiting]))
  }
  return { done: seen.size - waiting.length, total: seen.size }
}
