import type { FendleId } from '@fendles/core/ids/recordId'
import { router } from 'expo-router'

/** Goes to the files of all notes, or of those on a fendle. */
export function openFileList(fendleId?: FendleId): void {
  router.push({ pathname: '/library/files', params: fendleId ? { fendle: fendleId } : {} })
}
