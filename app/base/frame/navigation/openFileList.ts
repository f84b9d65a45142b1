import type { FendleId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

/** Opens the list of all files, or of those in the notes on a fendle. */
export function openFileList(fendleId?: FendleId): void {
  openPage({ pathname: '/library/files', params: fendleId ? { fendle: fendleId } : {} })
}
