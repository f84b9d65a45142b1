import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import { appLog } from '../../base/frame/appLog'
import type { PickedSource } from '../../base/platform/files/filePort'
import { type FileTarget, insertAtSpot, insertBelowFile } from '../editor/insertion/insertAtSpot'
import type { SavedFile } from '../editor/insertion/noteFiles'
import type { NoteText } from '../editor/link/noteText'
import { fileName } from './noteFileTiles'
import { storePickedFiles } from './storePickedFiles'

export type Addition = {
  picked: readonly PickedSource[]
  target: FileTarget
}

/** A saved note or a draft. */
type Note = {
  text: NoteText
  files: LibraryFiles
  add(file: DraftFile): unknown
  /** Shows a file below the text, because it couldn't be inserted into it. */
  showBelowText(id: string): unknown
}

type Result = {
  inText: DraftFile[]
  /** Ids of files that aren't part of the text. */
  outsideText: string[]
  /** Null if everything could be added. */
  refusal: string | null
}

/** Adds files to a note, each as soon as it has been copied into the library. */
export async function addFilesToText(note: Note, { picked, target }: Addition): Promise<Result> {
  const inText: DraftFile[] = []
  const outsideText: string[] = []
  let last: SavedFile | null = null

  function insert(file: SavedFile): number | null {
    try {
      return last
        ? insertBelowFile(note.text, last, file)
        : insertAtSpot(note.text, { spot: target.spot, files: [file] })
    } catch (error) {
      appLog.error('files.place', { cause: String(error) })
      return null
    }
  }

  const refusal = await storePickedFiles(note.files, picked, async (stored) => {
    const file = { ...stored, inline: stored.kind !== 'video' }
    await note.add(file)
    const link = linkTo(file)
    const end = file.inline ? insert(link) : null
    if (end === null) {
      outsideText.push(file.id)
      if (file.inline) await note.showBelowText(file.id)
      return
    }
    // Moves the caret below the first file. The next files are inserted above the caret, so it moves down by itself.
    if (last === null) target.goOn(end)
    last = link
    inText.push(file)
  })
  return { inText, outsideText, refusal }
}

function linkTo(file: DraftFile): SavedFile {
  return file.kind === 'image'
    ? { id: file.id, kind: 'image' }
    : { id: file.id, kind: 'file', caption: fileName(file) }
}
