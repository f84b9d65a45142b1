import type { OutgoingFile, SaveToPhotos } from './filePort'

export const saveToPhotos: SaveToPhotos | null = null

/** Where the browser can't hand files on, a download like any other. It never opens one as a page. */
export async function shareFile({ address, name, mime }: OutgoingFile): Promise<void> {
  const bytes = await (await fetch(address)).blob()
  const file = new File([bytes], name, { type: mime })
  if (matchMedia('(pointer: coarse)').matches && navigator.canShare?.({ files: [file] })) {
    await navigator.share({ files: [file] }).catch(unlessGivenUp)
    return
  }
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // The browser reads it only after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}

function unlessGivenUp(error: unknown): void {
  const isGivenUp = error instanceof DOMException && error.name === 'AbortError'
  if (!isGivenUp) throw error
}
