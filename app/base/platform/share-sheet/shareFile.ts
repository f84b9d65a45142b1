import { nameForFile } from '@fendles/core/files/nameForFile'
import { Directory, File, Paths } from 'expo-file-system'
import { Asset, requestPermissionsAsync } from 'expo-media-library'
import { shareAsync } from 'expo-sharing'
import { clockNow } from '../clock/clock'
import { copyFileFrom } from '../files/copyFileFrom'
import type { OutgoingFile, SaveToPhotos } from '../files/filePort'
import { READ_AFTER_SHARING_MS } from './shareArchive'

export async function shareFile({ address, name, mime }: OutgoingFile): Promise<void> {
  const file = createFileToShare(name)
  await copyFileFrom(address, file)
  await shareAsync(file.uri, { mimeType: mime })
}

/** Null in browsers, which have no photo library. */
export const saveToPhotos: SaveToPhotos | null = async (address) => {
  const { granted } = await requestPermissionsAsync(true)
  if (granted) await Asset.create(address)
  return granted
}

/** Also deletes earlier files that other apps have had enough time to read. */
function createFileToShare(name: string): File {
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
