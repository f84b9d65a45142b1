import { basename, dirname, posix } from 'node:path'
import { setImmediate } from 'node:timers/promises'
import { replaceFiles } from '@fendles/core/files/fileLinks'
import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { noteFileName } from '../notes/actions/noteFileName'
import type { PlacedFile } from './archivedFiles'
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

    /** Finds places for all notes that a text links to. */
    async placeLinked(text: string): Promise<void> {
      const ids = linkedNotes(text).filter((id) => !paths.has(id))
      for (let start = 0; start < ids.length; start += READ_AT_ONCE) {
        for (const note of findNotes(library, ids.slice(start, start + READ_AT_ONCE))) place(note)
        await setImmediate()
      }
    },

    /** The linked notes as paths from the file at `path`. */
    pathsFrom(path: string, text: string): Record<string, string> {
      const ways = new Map<string, string>()
      const linked = linkedNotes(text).flatMap((id) => {
        const to = paths.get(id)
        if (!to) return []
        const folder = dirname(to)
        // Finding the way takes longer than everything else, and most links lead to a few folders.
        const way = ways.get(folder) ?? posix.relative(dirname(path), folder)
        ways.set(folder, way)
        return [[id, way === '' ? basename(to) : `${way}/${basename(to)}`]]
      })
      return Object.fromEntries(linked)
    },

    /** The note's files, beside it. */
    placeFiles(path: string, files: LibraryNote['files']) {
      return files.map((file) => ({ ...file, path: places.placeIn(dirname(path), file.name) }))
    },
  }
}

function linkedNotes(text: string): NoteId[] {
  if (!text.includes('fendles://note/')) return []
  return [...new Set(Array.from(text.matchAll(LINKED_NOTE), ([, id = '']) => idFrom<NoteId>(id)))]
}

type FileOfNote = PlacedFile & { id: string; isPicture: boolean }

/** What a note's text needs to know of its files. In place of those that are missing stand their names. */
export function textWithFiles(content: string, files: readonly FileOfNote[]) {
  const missing = new Set(files.filter(({ source }) => source === null).map(({ id }) => id))
  return {
    content:
      missing.size === 0
        ? content
        : replaceFiles(content, ({ id, caption, written }) =>
            id !== null && missing.has(id) ? caption || 'File' : written,
          ),
    files: files
      .filter(({ source }) => source !== null)
      .map(({ id, path, isPicture }) => {
        const name = basename(path)
        return { id, name, path: name, isPicture }
      }),
  }
}
