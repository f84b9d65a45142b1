import { Asset, requestPermissionsAsync } from 'expo-media-library'
import { shareAsync } from 'expo-sharing'
import { copyFileFrom } from './copyFileFrom'
import type { OutgoingFile, SaveToPhotos } from './filePort'
import { withNamedFile } from './withNamedFile'

/** Hands the file to whichever app the person chooses. */
export function shareFile({ address, name, mime }: OutgoingFile): Promise<void> {
  return withNamedFile(name, async (file) => {
    await copyFileFrom(address, file)
    await shareAsync(file.uri, { mimeType: mime })
  })
}

/** Null where there is no photo library. */
export const saveToPhotos: SaveToPhotos | null = async (address) => {
  const { granted } = await requestPermissionsAsync(true)
  if (granted) await Asset.create(address)
  return granted
}
