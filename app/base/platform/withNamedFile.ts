import { newId } from '@fendles/core/ids/recordId'
import { Directory, File, Paths } from 'expo-file-system'

/** Gives room for a file that other apps see under the name that the person knows. It goes again. */
export async function withNamedFile(
  name: string,
  use: (file: File) => Promise<void>,
): Promise<void> {
  // In a folder of its own no other file has that name.
  const folder = new Directory(Paths.cache, 'shared-files', newId())
  folder.create({ intermediates: true })
  try {
    await use(new File(folder, name.replace(/[/\\:*?"<>|]/g, ' ')))
  } finally {
    folder.delete()
  }
}
