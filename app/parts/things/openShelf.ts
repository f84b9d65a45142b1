import type { FendleId } from '@fendles/core/ids/recordId'
import { openFileList } from '../../base/frame/navigation/openFileList'
import { openMap } from '../../base/frame/navigation/openMap'
import { openAllNotes } from '../../base/frame/navigation/openNoteList'
import { openTasksTab } from '../../base/frame/navigation/openTask'
import { openThingList } from '../../base/frame/navigation/openThingList'
import type { ShelfKind, ThingShelfKind } from './shelfNouns'

export function openShelf(kind: ShelfKind): void {
  if (kind === 'note') openAllNotes()
  else if (kind === 'task') openTasksTab()
  else openThingShelf(kind)
}

export function openThingShelf(kind: ThingShelfKind, fendleId?: FendleId): void {
  if (kind === 'file') openFileList(fendleId)
  // A fendle usually has few places, so a map is more useful than a list.
  else if (kind === 'place') openMap({ fendleId, asList: fendleId === undefined })
  else openThingList(kind, fendleId)
}
