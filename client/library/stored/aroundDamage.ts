import { isDamage } from '../../database/noticeDamage'
import type { LibraryReader } from '../../database/port'

/** Reads a damaged file as if a table that can't be read any more were empty. */
export function aroundDamage<File extends LibraryReader>(
  file: File,
  onDamage: (error: Error) => void,
): File {
  function leaveOut(error: unknown): void {
    if (!(error instanceof Error && isDamage(error.message))) throw error
    onDamage(error)
  }
  return {
    ...file,
    getAll: async (sql, params) => (await file.getAll(sql, params).catch(leaveOut)) ?? [],
    get: async (sql, params) => (await file.get(sql, params).catch(leaveOut)) ?? null,
  }
}
