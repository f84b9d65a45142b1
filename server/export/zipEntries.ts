import { open } from 'node:fs/promises'
import type { ZippedFile } from '../notes/actions/zipFiles'
import type { ExportedLibrary } from './exportedLibrary'

export function textFile(name: string, text: string, changedAt = new Date()): ZippedFile {
  return { name, changedAt, read: () => [Buffer.from(text)] }
}

export type PlacedFile = { path: string; source: string | null; createdAt: string }

/** A file that can't be opened is listed as missing, and the others are still exported. */
export async function* zipOriginals(
  { missingFiles, checkSession }: Pick<ExportedLibrary, 'checkSession' | 'missingFiles'>,
  files: readonly PlacedFile[],
): AsyncGenerator<ZippedFile> {
  for (const { path, source, createdAt } of files) {
    checkSession()
    const file = source === null ? null : await open(source).catch(() => null)
    if (!file) {
      missingFiles.push(path)
      continue
    }
    try {
      yield {
        name: path,
        changedAt: new Date(createdAt),
        read: () => file.createReadStream({ autoClose: false }),
      }
    } finally {
      await file.close()
    }
  }
}
