import { Asset, requestPermissionsAsync } from 'expo-media-library'
import { shareAsync } from 'expo-sharing'
import { copyFileFrom } from '../files/copyFileFrom'
import type { OutgoingFile, SaveToPhotos } from '../files/filePort'
import { createFileToShare } from './createFileToShare'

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
