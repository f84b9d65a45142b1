import { nameForFile } from '@fendles/core/files/nameForFile'
import { Directory, File, Paths } from 'expo-file-system'
import { clockNow } from '../clock/clock'
import { READ_AFTER_SHARING_MS } from './shareArchive'

/** Also deletes earlier files that other apps have had enough time to read. */
export function createFileToShare(name: string): File {
  const all = new Directory(Paths.cache, 'shared-files')
  const now = clockNow()
  for (const earlier of all.exists ? all.list() : []) {
    if (Number(earlier.name) <= now - READ_AFTER_SHARING_MS) earlier.delete()
  }
  // Each file has its own folder, because an earlier file may have the same name.
  const folder = new Directory(all, String(now))
  folder.create({ intermediates: true, idempotent: true })
  return new File(folder, nameForFile(name))
}
