import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { useStatus } from '@fendles/app/base/library/useClient'
import { useGrowingRead } from '@fendles/app/base/library/useGrowingRead'
import { useRead } from '@fendles/app/base/library/useRead'
import { useFendleCounts } from '@fendles/app/parts/fendles/fendleReads'
import { useHeldWhileTicking } from '@fendles/app/parts/tasks/freshTicks'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import {
  type FendleScope,
  noteCountInFendleRead,
  notesInFendleRead,
  openTasksInFendleRead,
  placesInFendleRead,
} from '@fendles/client/reads/fendles/fendlePage'
import { doneTasksRead, openChecklistsRead } from '@fendles/client/reads/tasks/taskReads'
import { checklistsFromRead } from '@fendles/core/tasks/checklists/checklistLines'
import { taskRowFromRead } from '@fendles/core/tasks/taskRow'
import { useState } from 'react'
import { useMembersNotes } from '../shared/useMembersNotes'
import type { FendleContent } from './bodyItems'
import { useFendleIds } from './useFendleIds'

export function useFendleContent(scope: FendleScope) {
  const zone = useActiveTimezone()
  const now = useToday(zone)
  const fendleIds = useFendleIds(scope)
  const notes = useGrowingRead((limit) => notesInFendleRead({ ...scope, limit }))
  const open = useGrowingRead((limit) => openTasksInFendleRead({ ...scope, limit }))
  const done = useGrowingRead((limit) => doneTasksRead(limit, fendleIds))
  const places = useGrowingRead((limit) => placesInFendleRead({ ...scope, limit }))
  const lines = useRead(openChecklistsRead())
  const noteCount = useRead(noteCountInFendleRead(scope))
  const members = useMembersNotes(scope)
  const fendleCounts = useFendleCounts()
  const shelves = useThingShelves(scope.fendleId)
  // While the person ticks tasks, the rows stay where they are.
  const tasks = useHeldWhileTicking({ open: open.data, done: done.data, lines: lines.data })

  const entryReads = [notes, open, done, places]
  const isError = [...entryReads, lines].some((read) => read.isError)
  const { firstLoadComplete } = useStatus()
  const [hasOpened, setHasOpened] = useState(false)
  // During the first download, the page opens as soon as it has notes, without waiting for the rest.
  const isDownloading = !firstLoadComplete && notes.data.length > 0
  const isCounted = [noteCount, fendleCounts, shelves].every(
    (read) => read.isFetched || read.isError,
  )
  const isRead = isDownloading || entryReads.every(({ isFetched }) => isFetched)
  if (!hasOpened && isCounted && isRead) setHasOpened(true)

  const content: FendleContent = {
    notes: notes.data,
    noteCount: noteCount.data[0]?.n ?? null,
    othersNoteCount: members.total,
    openTasks: tasks.open.map(taskRowFromRead),
    openTaskCount: tasks.open[0]?.total ?? (open.isFetched ? 0 : null),
    doneTasks: tasks.done.map(taskRowFromRead),
    places: places.data,
    placeCount: places.data[0]?.total ?? (places.isFetched ? 0 : null),
    hasOwnTaskOrder: false,
    checklists: checklistsFromRead(tasks.lines),
    now,
    zone,
  }
  return {
    content,
    members,
    /**
     * How many recipes, books and so on there are. Empty with `onlyHere`, because these counts
     * always include child fendles.
     */
    shelves: scope.onlyHere ? [] : shelves.data,
    /** True until everything can be shown at once. Parts that appear later would push the others down. */
    isOpening: !hasOpened && !isError,
    isError,
    refetch: () => {
      for (const { refetch } of [...entryReads, lines]) refetch()
    },
    /** The reads that continue when the person scrolls to the end of a list. */
    growing: { all: [notes], notes: [notes], tasks: [open, done], places: [places] },
  }
}
