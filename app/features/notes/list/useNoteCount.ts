import { useRead } from '@fendles/app/base/library/useRead'
import { noteCountRead } from '@fendles/client/reads/noteLists'
import { numberWording } from '@fendles/core/wording/count'

/** How many notes such a list has, for the row that leads to it. */
export function useNoteCount(list: Parameters<typeof noteCountRead>[0]): string | undefined {
  const [found] = useRead(noteCountRead(list)).data
  return found && numberWording(found.count)
}
