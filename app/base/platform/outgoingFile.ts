import { nameForFile } from '@fendles/core/files/nameForFile'
import { Directory, File, Paths } from 'expo-file-system'
import { clockNow } from './clock'
import { READ_AFTER_SHARING_MS } from './shareArchive'

/** Room for a file that other apps see under the name that the person knows. It goes with a later one. */
export function outgoingFile(name: string): File {
  const all = new Directory(Paths.cache, 'shared-files')
  const now = clockNow()
  for (const earlier of all.exists ? all.list() : []) {
    if (Number(earlier.name) <= now - READ_AFTER_SHARING_MS) earlier.delete()
  }
  // In a folder of its own no other file has that name.
  const folder = new Directory(all, String(now))
  folder.create({ intermediates: true, idempotent: true })
  return new File(folder, nameForFile(name))
}
