import { useRead } from '@fendles/app/base/library/useRead'
import { noteCountRead } from '@fendles/client/reads/notes/noteLists'

export function useUnfiledCount(): number {
  return useRead(noteCountRead('unfiled')).data[0]?.count ?? 0
}
