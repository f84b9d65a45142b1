import {
  noteCountInFendleRead,
  notesInFendleRead,
  openTasksInFendleRead,
} from '@fendles/client/reads/fendlePage'
import { openChecklistsRead } from '@fendles/client/reads/taskReads'
import { checklistsFromRead } from '@fendles/core/tasks/checklists/checklistLines'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'
import { useActiveTimezone } from '../../dates/useActiveTimezone'
import { useNow } from '../../dates/useNow'
import { useStatus } from '../../library/useClient'
import { useGrowingRead } from '../../library/useGrowingRead'
import { useRead } from '../../library/useRead'
import { useFendleCounts } from '../fendleReads'
import type { FendleContent, FendleLens } from './fendleBody'

type Shown = { fendleId: string; lens: FendleLens; onlyHere: boolean }

/** Reads as much of a fendle as its page shows, and more as somebody scrolls. */
export function useFendleContent({ fendleId, lens, onlyHere }: Shown) {
  const tz = useActiveTimezone()
  const now = new Date(useNow([], { midnightIn: tz }))
  const notes = useGrowingRead((limit) => notesInFendleRead({ fendleId, onlyHere, limit }))
  const tasks = useGrowingRead((limit) => openTasksInFendleRead({ fendleId, onlyHere, limit }))
  const checklists = useRead(openChecklistsRead(), checklistsFromRead)
  const noteCount = useRead(noteCountInFendleRead({ fendleId, onlyHere }))
  const fendleCounts = useFendleCounts()

  const isError = [notes, tasks, checklists].some((read) => read.isError)
  const { firstLoadComplete } = useStatus()
  const [hasOpened, setHasOpened] = useState(false)
  const isDownloading = !firstLoadComplete && notes.data.length > 0
  const isCounted = [noteCount, fendleCounts].every((read) => read.isFetched || read.isError)
  const isRead = isDownloading || (notes.isFetched && tasks.isFetched)
  if (!hasOpened && isCounted && isRead) setHasOpened(true)

  const total = tasks.data[0]?.total ?? (tasks.isFetched ? 0 : null)
  const content: FendleContent = {
    notes: notes.data,
    noteCount: noteCount.data[0]?.n ?? null,
    openTasks: tasks.data.map(taskRowFromRead),
    openTaskCount: total,
    checklists: checklists.data,
    now,
    tz,
  }
  return {
    content,
    /** All shows together: what comes a moment later would push the rest down. */
    isOpening: !hasOpened && !isError,
    isError,
    refetch: () => {
      for (const { refetch } of [notes, tasks, checklists]) refetch()
    },
    readMore: lens === 'tasks' ? tasks.readMore : notes.readMore,
  }
}
