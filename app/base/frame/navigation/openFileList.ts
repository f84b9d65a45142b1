import type { FendleId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Goes to the files of all notes, or of those on a fendle. */
export function openFileList(fendleId?: FendleId): void {
  openPage({ pathname: '/library/files', params: fendleId ? { fendle: fendleId } : {} })
}
