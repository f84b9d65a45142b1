import { useRead } from '@fendles/app/base/library/useRead'
import { noteCountRead } from '@fendles/client/reads/noteLists'

/** How many notes aren't on any fendle. */
export function useUnfiledCount(): number {
  return useRead(noteCountRead('unfiled')).data[0]?.count ?? 0
}
