import { readBeginning } from '@fendles/app/base/platform/fileBeginning'
import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { attachmentPath } from '@fendles/core/files/filePaths'

/** Limits the text copied into the note to about ten pages. The whole file is attached. */
const MAX_BYTES = 20_000

export async function textInFiles(
  files: Pick<LibraryFiles, 'addressOf'>,
  attached: readonly DraftFile[],
): Promise<string[]> {
  const texts = attached.filter(({ mime }) => mime.startsWith('text/'))
  const found = await Promise.all(
    texts.map(async (file) => {
      const address = await files.addressOf(attachmentPath(file))
      const text = address && readableText(await readBeginning(address, MAX_BYTES))
      if (!text) return ''
      return file.name ? `${file.name}:\n${text}` : text
    }),
  )
  return found.filter(Boolean)
}

function readableText(bytes: Uint8Array): string {
  if (bytes.includes(0)) return ''
  try {
    // If the file was cut off here, it may end in the middle of a character.
    const stream = bytes.length === MAX_BYTES
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes, { stream }).trim()
  } catch {
    return ''
  }
}
