import { dirname, posix } from 'node:path'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { nextTurn } from '../jobs/nextTurn'
import { noteFileName } from '../notes/actions/noteFileName'
import type { LeavingLibrary } from './leavingLibrary'
import { findNotes, type LibraryNote } from './libraryNotes'
import type { NotePlaces } from './notePlaces'

const LINKED_NOTE = /fendles:\/\/note\/([\da-f-]{36})/g
/** A note can link to thousands of others. */
const READ_AT_ONCE = 50

export type PlacedNotes = ReturnType<typeof createPlacedNotes>

/** Where each note lies in the archive. One that is linked to has its place before its turn comes. */
export function createPlacedNotes(library: LeavingLibrary, places: NotePlaces) {
  const paths = new Map<string, string>()

  function place({ note, naming, fendles }: LibraryNote): string {
    const known = paths.get(note.id)
    if (known) return known
    const folder = places.folderOf(fendles[0])
    const path = places.placeIn(folder, noteFileName(naming))
    paths.set(note.id, path)
    return path
  }

  return {
    place,
    namesTo: places.namesTo,
    find: (noteId: NoteId) => paths.get(noteId),

    /** Finds places for notes that another one links to. */
    async placeLinked(linked: readonly NoteId[]): Promise<void> {
      const ids = linked.filter((id) => !paths.has(id))
      for (let start = 0; start < ids.length; start += READ_AT_ONCE) {
        for (const note of findNotes(library, ids.slice(start, start + READ_AT_ONCE))) place(note)
        await nextTurn()
      }
    },

    /** Where linked notes lie, as seen from the file at `path`. */
    pathsFrom(path: string, noteIds: readonly NoteId[]): Record<string, string> {
      const ways = new Map<string, string>()
      const linked = noteIds.flatMap((id) => {
        const to = paths.get(id)
        if (!to) return []
        const nameAt = to.lastIndexOf('/') + 1
        const folder = to.slice(0, nameAt)
        // Finding the way takes longer than everything else, and most links lead to a few folders.
        const way = ways.get(folder) ?? posix.relative(dirname(path), folder)
        ways.set(folder, way)
        const name = to.slice(nameAt)
        return [[id, way === '' ? name : `${way}/${name}`]]
      })
      return Object.fromEntries(linked)
    },

    /** The note's files, beside it. */
    placeFiles(path: string, files: LibraryNote['files']) {
      return files.map((file) => ({ ...file, path: places.placeIn(dirname(path), file.name) }))
    },
  }
}

export function linkedNotes(text: string): NoteId[] {
  if (!text.includes('fendles://note/')) return []
  return [...new Set(Array.from(text.matchAll(LINKED_NOTE), ([, id = '']) => idFrom<NoteId>(id)))]
}
