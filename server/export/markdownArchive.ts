import { basename, dirname } from 'node:path'
import { noteHeaderText } from '@fendles/core/export/noteHeader'
import type { ZippedFile } from '../notes/actions/zipFiles'
import { createArchivePaths } from './archivePaths'
import type { ExportedLibrary } from './exportedLibrary'
import { type LibraryNote, libraryNotes } from './libraryNotes'
import { mapAhead } from './mapAhead'
import { createPlacedNotes, linkedNotes, type PlacedNotes } from './placedNotes'
import { textOfFile } from './textOfFile'
import { thingFiles } from './thingFiles'
import { type PlacedFile, textFile, zipOriginals } from './zipEntries'

export async function* markdownArchive(library: ExportedLibrary): AsyncGenerator<ZippedFile> {
  const { rows } = library
  const archivePaths = await createArchivePaths(library)
  const notes = createPlacedNotes(library, archivePaths)
  for (const folder of archivePaths.folders()) yield textFile(`${folder}/`, '')
  const write = (found: LibraryNote[]) => writeNotes(library, notes, found)
  for await (const written of mapAhead(libraryNotes(library), write)) {
    for (const { path, text, changedAt, files } of written) {
      yield textFile(path, text, changedAt)
      yield* zipOriginals(library, files)
      for (const file of files) {
        const fileText = file.mime.startsWith('text/') ? null : textOfFile(rows, file.id)
        if (fileText === null) continue
        const textPath = archivePaths.placeIn(dirname(file.path), `${basename(file.path)}.txt`)
        yield textFile(textPath, fileText, new Date(file.createdAt))
      }
    }
  }
  yield* thingFiles(library, { notes, archivePaths, zone: library.zone })
}

type WrittenNote = {
  path: string
  text: string
  changedAt: Date
  files: (PlacedFile & { id: string; mime: string })[]
}

async function writeNotes(
  library: ExportedLibrary,
  placed: PlacedNotes,
  notes: readonly LibraryNote[],
): Promise<WrittenNote[]> {
  const toExport = []
  for (const found of notes) {
    const { title, content } = found.note
    const path = placed.place(found)
    const linked = linkedNotes(content)
    await placed.placeLinked(linked)
    const files = placed.placeFiles(path, found.files)
    const linkedFiles = files.map(({ id, path, source, isPicture }) => {
      const name = basename(path)
      return { id, name, path: source === null ? null : name, isPicture }
    })
    const toWrite = { title, content, files: linkedFiles, notes: placed.pathsFrom(path, linked) }
    toExport.push({ ...found, path, files, toWrite })
  }
  const texts = await library.write(toExport.map(({ toWrite }) => toWrite))
  return toExport.map(({ note, fendles, dueOn, path, files }, index) => {
    const text = texts[index] ?? ''
    const header = noteHeaderText({
      createdAt: note.created_at,
      changedAt: note.client_updated_at,
      fendles: fendles.map(placed.namesTo),
      link: note.source_url,
      isArchived: note.status === 'archived',
      isPinned: note.pinned_at !== null,
      dueOn,
      writtenAt: note.place_label,
      isTitled: Boolean(note.title?.trim()) || !text.startsWith('# '),
    })
    return { path, text: header + text, changedAt: new Date(note.client_updated_at), files }
  })
}
