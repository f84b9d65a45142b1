import {
  buildFendleIndex,
  type FendlePathNode,
  pathToFendle,
} from '@fendles/core/fendles/fendlePaths'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { nextTurn } from '../jobs/nextTurn'
import { createUniqueNames, fileName } from '../notes/actions/fileNames'
import { type ExportedLibrary, readInPages } from './exportedLibrary'

const ROOT = 'Notes'
const FENDLES_PER_TURN = 100

// In characters. These limits keep every path below 200. Windows allows 260, including the folder into which the
// archive is extracted.
const MAX_FOLDERS_LENGTH = 110
const MAX_FOLDER_NAME_LENGTH = 40
const MIN_FOLDER_NAME_LENGTH = 8

export type ArchivePaths = Awaited<ReturnType<typeof createArchivePaths>>

const FENDLE_COLUMNS = [
  'id',
  'name',
  'parent_id',
  'description',
  'sort_order',
  'created_at',
] as const

/** Includes fendles shared by others, because they can contain the person's notes. */
export async function fendlesOfLibrary(library: ExportedLibrary) {
  const found = []
  for await (const page of readInPages(library, fendles, FENDLE_COLUMNS)) found.push(...page)
  const own = found.sort(
    (a, b) => a.sort_order - b.sort_order || compareTexts(a.created_at, b.created_at),
  )
  const ofOthers = library.rows.where(shared_fendle_copies, Sql`TRUE`)
  return {
    own: own.map(({ parent_id: parentId, ...fendle }) => ({ ...fendle, parentId })),
    ofOthers: ofOthers.map(({ fendle_id: id, name, parent_id: parentId }) => {
      return { id, name: name ?? '', parentId }
    }),
  }
}

export async function createArchivePaths(library: ExportedLibrary) {
  const { own, ofOthers } = await fendlesOfLibrary(library)
  const fendleIndex = buildFendleIndex([...ofOthers, ...own])
  const folders = new Map<FendleId, string>()
  const namesIn = new Map<string, (name: string) => string>()

  function placeIn(folder: string, name: string): string {
    const unique = namesIn.get(folder) ?? createUniqueNames()
    namesIn.set(folder, unique)
    return `${folder}/${unique(name)}`
  }

  function folderOf(fendleId: FendleId | undefined): string {
    if (!fendleId) return ROOT
    const found = folders.get(fendleId)
    if (found) return found
    return pathToFendle(fendleIndex, fendleId).reduce((folder, fendle) => {
      const inner = folders.get(fendle.id) ?? newFolder(folder, fendle)
      folders.set(fendle.id, inner)
      return inner
    }, ROOT)
  }

  /** Uses the outer folder if a fendle is nested so deeply that the path would become too long. */
  function newFolder(parentFolder: string, { name }: FendlePathNode): string {
    const room = Math.min(MAX_FOLDERS_LENGTH - parentFolder.length, MAX_FOLDER_NAME_LENGTH)
    return room < MIN_FOLDER_NAME_LENGTH
      ? parentFolder
      : placeIn(parentFolder, fileName(name, room))
  }

  // Creates the folders in the order of the fendles, before any note is placed. If two fendles have the same name, the
  // first one keeps it and the second one's folder gets a number.
  for (const [index, { id }] of own.entries()) {
    if (index % FENDLES_PER_TURN === 0) await nextTurn()
    folderOf(id)
  }

  return {
    fendles: own,
    folders: () => new Set([ROOT, ...folders.values()]),
    folderOf,
    placeIn,
    /** The names from the top-level fendle down to this one. */
    namesTo: (fendleId: FendleId) => pathToFendle(fendleIndex, fendleId).map(({ name }) => name),
  }
}
