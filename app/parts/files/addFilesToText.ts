import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import type { DraftFile } from '@fendles/client/writes/notes/unfinishedNote'
import type { PastedFragment } from '@fendles/core/editor-messages/pageMessages'
import { failure } from '@fendles/core/wording/failure'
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
  fragment?: PastedFragment
}

/** A saved note or a draft. */
type Note = {
  text: NoteText
  files: LibraryFiles
  add(file: DraftFile): unknown
  /** Shows files below the text, because they couldn't be inserted into it. */
  showBelowText(ids: string[]): unknown
}

type Result = {
  /** Ids of files that aren't part of the text. */
  outsideText: string[]
  /** Null if everything could be added. */
  refusal: string | null
}

/**
 * Adds files to a note, each as soon as it has been copied into the library. If text was pasted with them, everything
 * is inserted together after the last file has been copied.
 */
export async function addFilesToText(note: Note, addition: Addition): Promise<Result> {
  const { picked, target, fragment } = addition
  const pastedText = fragment?.hasContent ? fragment : null
  const outsideText: string[] = []
  const forText: SavedFile[] = []
  let last: SavedFile | null = null

  async function put(files: SavedFile[], insert: () => number | null): Promise<boolean> {
    const end = attempt(insert)
    if (end !== null) {
      // Moves the caret below the first file. The next files are inserted above the caret, so it moves down by itself.
      if (last === null) target.goOn(end)
      return true
    }
    const ids = files.map(({ id }) => id)
    outsideText.push(...ids)
    if (ids.length > 0) await note.showBelowText(ids)
    return false
  }

  const refusal = await storePickedFiles(note.files, picked, async (kept, source) => {
    const inline = kept.kind !== 'video'
    await note.add({ ...kept, inline })
    if (!inline) {
      outsideText.push(kept.id)
      return
    }
    const file = savedFile(kept, picked.indexOf(source))
    if (pastedText) {
      forText.push(file)
      return
    }
    const before = last
    const isPut = await put([file], () =>
      before
        ? insertBelowFile(note.text, before, file)
        : insertAtSpot(note.text, { spot: target.spot, files: [file] }),
    )
    if (isPut) last = file
  })
  if (pastedText) {
    const pasted = { spot: target.spot, files: forText, fragment: pastedText }
    const isPut = await put(forText, () => insertAtSpot(note.text, pasted))
    if (!isPut) return { outsideText, refusal: WORDS_NOT_PASTED }
  }
  return { outsideText, refusal }
}

const WORDS_NOT_PASTED = failure({ verb: 'paste', object: 'that text' })

function attempt(insert: () => number | null): number | null {
  try {
    return insert()
  } catch (error) {
    appLog.error('files.place', { cause: String(error) })
    return null
  }
}

function savedFile(file: DraftFile, sourceIndex: number): SavedFile {
  if (file.kind === 'image') return { id: file.id, kind: 'image', sourceIndex }
  return { id: file.id, kind: 'file', caption: fileName(file), sourceIndex }
}
