import type { OutgoingFile, SaveToPhotos } from '../files/filePort'
import { saveDownload } from '../files/saveDownload.web'
import { openShareSheet } from './openShareSheet.web'

export const saveToPhotos: SaveToPhotos | null = null

export async function shareFile({ address, name, mime }: OutgoingFile): Promise<void> {
  const bytes = await (await fetch(address)).blob()
  const file = new File([bytes], name, { type: mime })
  // Computers download the file instead, even if their browser has a share sheet.
  const canHandOn =
    matchMedia('(pointer: coarse)').matches && navigator.canShare?.({ files: [file] })
  if (canHandOn) await openShareSheet({ files: [file] })
  else saveDownload(file, name)
}
