import { createFendle, type NewFendle } from '@fendles/client/writes/fendles/createFendle'
import { deleteFendle } from '@fendles/client/writes/fendles/deleteFendle'
import {
  renameFendle,
  setFendleColor,
  setFendleDescription,
  setFendleIcon,
  setFendlePinned,
  undoFendleEdit,
} from '@fendles/client/writes/fendles/editFendle'
import { moveFendle, moveFendleAmongSiblings } from '@fendles/client/writes/fendles/moveFendle'
import { undoNewFendle } from '@fendles/client/writes/fendles/undoNewFendle'
import type { Write } from '@fendles/client/writes/runWrite'
import type { FendleId } from '@fendles/core/ids/recordId'
import { NOT_SAVED } from '../../base/frame/succeedsOrShowsError'
import { useClient } from '../../base/library/useClient'
import { usageEvents } from '../../base/reports/usageEvents'
import { failWith } from './fendleErrors'

// Each hook returns a function that works offline and shows no messages. Errors contain a sentence for the person.

export function useCreateFendle() {
  const create = useWrite(createFendle)
  return async (fendle: NewFendle): Promise<FendleId> => {
    const id = await create(fendle)
    usageEvents.track('fendle_created', { top_level: fendle.parentId === null })
    return id
  }
}

export const useUndoNewFendle = () => useWrite(undoNewFendle)
export const useRenameFendle = () => useWrite(renameFendle)
export const useSetFendleDescription = () => useWrite(setFendleDescription)
export const useSetFendleColor = () => useWrite(setFendleColor)
export const useSetFendleIcon = () => useWrite(setFendleIcon)
export const useSetFendlePinned = () => useWrite(setFendlePinned)
export const useUndoFendleEdit = () => useWrite(undoFendleEdit)

/**
 * Returns the fendle's previous place, for undo: `const before = await moveFendle({ fendleId, parentId })`, then
 * `moveFendle({ fendleId, ...before })`.
 */
export const useMoveFendle = () => useWrite(moveFendle)
export const useMoveFendleAmongSiblings = () => useWrite(moveFendleAmongSiblings)

export const useDeleteFendle = () => useWrite(deleteFendle)

function useWrite<Args extends unknown[], Result>(write: Write<Args, Result>) {
  const client = useClient()
  return (...args: Args): Promise<Result> => client.write(write, ...args).catch(failWith(NOT_SAVED))
}
