import { dirname, posix } from 'node:path'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { batchesOf } from '@fendles/core/values/batchesOf'
import { nextTurn } from '../jobs/nextTurn'
import { noteFileName } from '../notes/actions/noteFileName'
import type { ArchivePaths } from './archivePaths'
import type { ExportedLibrary } from './exportedLibrary'
import { findExportedNotes, type LibraryNote } from './libraryNotes'

const LINKED_NOTE = /fendles:\/\/note\/([\da-f-]{36})/g
/** Limits how long other requests wait if a note links to thousands of notes. */
const MAX_NOTES_PER_READ = 50

export type PlacedNotes = ReturnType<typeof createPlacedNotes>

/** Chooses a note's path in the archive when the note is exported, or earlier if an exported note links to it. */
export function createPlacedNotes(library: ExportedLibrary, archivePaths: ArchivePaths) {
  const paths = new Map<string, string>()

  function place({ note, naming, fendles }: LibraryNote): string {
    const existing = paths.get(note.id)
    if (existing) return existing
    const folder = archivePaths.folderOf(fendles[0])
    const path = archivePaths.placeIn(folder, noteFileName(naming))
    paths.set(note.id, path)
    return path
  }

  return {
    place,
    namesTo: archivePaths.namesTo,
    find: (noteId: NoteId) => paths.get(noteId),

    async placeLinked(linked: readonly NoteId[]): Promise<void> {
      const ids = linked.filter((id) => !paths.has(id))
      for (const batch of batchesOf(ids, MAX_NOTES_PER_READ)) {
        for (const note of findExportedNotes(library, batch)) place(note)
        await nextTurn()
      }
    },

    /** Returns the path of each note by its id, relative to the file at `path`. */
    pathsFrom(path: string, noteIds: readonly NoteId[]): Record<string, string> {
      const relativeFolders = new Map<string, string>()
      const linked = noteIds.flatMap((id) => {
        const to = paths.get(id)
        if (!to) return []
        const nameStart = to.lastIndexOf('/') + 1
        const folder = to.slice(0, nameStart)
        // Cached for each folder, because computing relative paths is slow and most links lead to a few folders.
        const relativeFolder = relativeFolders.get(folder) ?? posix.relative(dirname(path), folder)
        relativeFolders.set(folder, relativeFolder)
        const name = to.slice(nameStart)
        return [[id, relativeFolder === '' ? name : `${relativeFolder}/${name}`]]
      })
      return Object.fromEntries(linked)
    },

    placeFiles(path: string, files: LibraryNote['files']) {
      return files.map((file) => ({
        ...file,
        path: archivePaths.placeIn(dirname(path), file.name),
      }))
    },
  }
}

export function linkedNotes(text: string): NoteId[] {
  if (!text.includes('fendles://note/')) return []
  return [...new Set(Array.from(text.matchAll(LINKED_NOTE), ([, id = '']) => idFrom<NoteId>(id)))]
}
