import { noteCountRead } from '@fendles/client/reads/noteLists'
import { numberWording } from '@fendles/core/wording/count'
import { useRead } from '../../../base/library/useRead'

/** How many notes such a list has, for the row that leads to it. */
export function useNoteCount(list: Parameters<typeof noteCountRead>[0]): string | undefined {
  const [found] = useRead(noteCountRead(list)).data
  return found && numberWording(found.count)
}
