import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { combineReads } from '@fendles/app/base/library/combineReads'
import { useRead } from '@fendles/app/base/library/useRead'
import { useHeldWhileTicking } from '@fendles/app/parts/tasks/freshTicks'
import {
  type FendleScope,
  openTasksInFendleRead,
  placesInFendleRead,
} from '@fendles/client/reads/fendlePage'
import { noteFilingsRead } from '@fendles/client/reads/filings'
import { listedNotes, listedNotesRead } from '@fendles/client/reads/noteLists'
import { doneTasksRead } from '@fendles/client/reads/taskReads'
import { useFendleIds } from './useFendleIds'
import { wholeFendle } from './wholeFendle'

/** SQLite treats a negative limit as no limit. */
const NO_LIMIT = -1

/** All notes, tasks and places on a fendle. Only read to sort or filter them, because it's slow. */
export function useWholeFendle(scope: FendleScope, isNeeded: boolean) {
  const zone = useActiveTimezone()
  const fendleIds = useFendleIds(scope)
  const notes = useRead(
    isNeeded
      ? listedNotesRead({ kind: 'fendle', scope }, ['editedAt', 'fendleIds', 'naming'])
      : null,
    listedNotes,
  )
  const open = useRead(isNeeded ? openTasksInFendleRead({ ...scope, limit: NO_LIMIT }) : null)
  const done = useRead(isNeeded ? doneTasksRead(NO_LIMIT, fendleIds) : null)
  const places = useRead(isNeeded ? placesInFendleRead({ ...scope, limit: NO_LIMIT }) : null)
  const filings = useRead(isNeeded ? noteFilingsRead(fendleIds) : null)
  const tasks = useHeldWhileTicking({ open: open.data, done: done.data })
  return {
    whole: wholeFendle({
      notes: notes.data,
      open: tasks.open,
      done: tasks.done,
      places: places.data,
      filings: filings.data,
      zone,
    }),
    ...combineReads(notes, open, done, places, filings),
  }
}
