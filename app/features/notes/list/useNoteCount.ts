import { useRead } from '@fendles/app/base/library/useRead'
import { noteCountRead } from '@fendles/client/reads/notes/noteLists'
import { numberWording } from '@fendles/core/wording/count'

export function useNoteCount(list: 'unfiled' | 'archived'): string | undefined {
  const [row] = useRead(noteCountRead(list)).data
  return row && numberWording(row.count)
}
