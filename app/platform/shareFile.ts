import { newId } from '@fendles/core/ids/recordId'
import { Directory, File, Paths } from 'expo-file-system'
import { Asset, requestPermissionsAsync } from 'expo-media-library'
import { shareAsync } from 'expo-sharing'
import type { OutgoingFile, SaveToPhotos } from './filePort'

/** Hands the file to whichever app the person chooses. */
export async function shareFile({ address, name, mime }: OutgoingFile): Promise<void> {
  // A folder of its own, so that the file can have the name that the person knows.
  const folder = new Directory(Paths.cache, 'shared-files', newId())
  folder.create({ intermediates: true })
  try {
    const copy = new File(folder, name.replace(/[/\\:*?"<>|]/g, ' '))
    await new File(address).copy(copy)
    await shareAsync(copy.uri, { mimeType: mime })
  } finally {
    folder.delete()
  }
}

/** Null where there is no photo library. */
export const saveToPhotos: SaveToPhotos | null = async (address) => {
  const { granted } = await requestPermissionsAsync(true)
  if (granted) await Asset.create(address)
  return granted
}
