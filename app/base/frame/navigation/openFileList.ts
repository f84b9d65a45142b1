import type { FendleId } from '@fendles/core/ids/recordId'
import { openPage } from './openPage'

export function openFileList(fendleId?: FendleId): void {
  openPage({ pathname: '/library/files', params: fendleId ? { fendle: fendleId } : {} })
}
