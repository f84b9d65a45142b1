import { thingKinds } from '@fendles/core/things/thingKinds'
import { nextTurn } from '../jobs/nextTurn'
import { createUniqueNames } from '../notes/actions/fileNames'
import type { ZippedFile } from '../notes/actions/zipFiles'
import { fendlesOfLibrary } from './archivePaths'
import { conversations } from './conversations'
import type { ExportedLibrary } from './exportedLibrary'
import { smartFendles } from './fendlesPage'
import { type LibraryNote, libraryNotes } from './libraryNotes'
import { type LibraryThing, libraryThings } from './libraryThings'
import { pairedNotes } from './pairedNotes'
import { readRecipeTexts } from './readRecipeTexts'
import { shoppingList } from './shoppingList'
import { textOfFile } from './textOfFile'
import { readTimesMade } from './timesMade'
import { type PlacedFile, zipOriginals } from './zipEntries'

/** Increase this whenever programs that read the file have to change. */
const VERSION = 1

/**
 * Exports the library as `library.json`, and its files in `files/`. Links in the texts of notes,
 * such as `fendles://note/…`, contain the ids of entries in `library.json`.
 */
export async function* jsonArchive(library: ExportedLibrary): AsyncGenerator<ZippedFile> {
  const files: PlacedFile[] = []
  yield {
    name: 'library.json',
    changedAt: new Date(),
    read: () => writeJson({ version: VERSION, exportedAt: new Date() }, partsOf(library, files)),
  }
  yield* zipOriginals(library, files)
}

const MAX_LENGTH_PER_TURN = 100_000

type Parts = Record<string, AsyncIterable<unknown> | Iterable<unknown>>

/** Writes a JSON object with one list for each part and one entry per line. */
async function* writeJson(about: object, parts: Parts): AsyncGenerator<Uint8Array> {
  yield Buffer.from(JSON.stringify(about).slice(0, -1))
  let length = 0
  for (const [name, entries] of Object.entries(parts)) {
    let before = `,\n${JSON.stringify(name)}: [\n`
    for await (const entry of entries) {
      const text = before + JSON.stringify(entry)
      length += text.length
      if (length > MAX_LENGTH_PER_TURN) {
        await nextTurn()
        length = 0
      }
      yield Buffer.from(text)
      before = ',\n'
    }
    yield Buffer.from(before === ',\n' ? '\n]' : `${before}]`)
  }
  yield Buffer.from('}\n')
}

function partsOf(library: ExportedLibrary, files: PlacedFile[]): Parts {
  const { rows } = library
  const recipes: LibraryThing[] = []
  const fileNameOf = createUniqueNames()

  async function* fendles() {
    const { own, ofOthers } = await fendlesOfLibrary(library)
    for (const { id, name, parentId: inside, description, created_at: createdAt } of own) {
      yield { id, name, inside, description, createdAt }
    }
    for (const { id, name, parentId: inside } of ofOthers)
      yield { id, name, inside, isShared: true }
  }

  async function* notes() {
    for await (const found of libraryNotes(library)) {
      for (const note of found) {
        const placed = note.files.map((file) => ({
          ...file,
          path: `files/${fileNameOf(file.name)}`,
        }))
        files.push(...placed)
        yield noteEntry(
          note,
          placed.map((file) => ({ ...file, words: textOfFile(rows, file.id) })),
        )
      }
    }
  }

  async function* things() {
    for await (const found of libraryThings(library)) {
      for (const thing of found) {
        if (thing.kind === 'recipe') recipes.push(thing)
        yield thingEntry(thing)
      }
    }
  }

  async function* recipeTexts() {
    for (const recipe of recipes) {
      const { id } = recipe.thing
      const texts = await readRecipeTexts(rows, id)
      const made = readTimesMade(rows, recipe, library.zone)
      yield { thing: id, ...texts, ...made }
    }
  }

  return {
    fendles: fendles(),
    notes: notes(),
    things: things(),
    recipes: recipeTexts(),
    conversations: conversations(library),
    shoppingList: shoppingList(rows),
    linkedNotes: pairedNotes(rows),
    smartFendles: smartFendles(rows),
  }
}

function noteEntry(
  { note, fendles, dueOn }: LibraryNote,
  files: readonly (PlacedFile & { id: string; words: string | null })[],
) {
  return {
    id: note.id,
    title: note.title,
    text: note.content,
    createdAt: note.created_at,
    changedAt: note.client_updated_at,
    isArchived: note.status === 'archived',
    isPinned: note.pinned_at !== null,
    dueOn,
    writtenAt: note.place_label && {
      name: note.place_label,
      latitude: note.lat,
      longitude: note.lng,
    },
    link: note.source_url,
    fendles,
    files: files.map(({ id, path, source, words }) => {
      return { id, path, isMissing: source === null, words }
    }),
  }
}

function thingEntry({ thing, kind, facts, fendles, notes }: LibraryThing) {
  return {
    id: thing.id,
    kind: thingKinds[kind].wording.label.toLowerCase(),
    name: thing.name,
    inside: thing.parent_entity_id,
    facts,
    fendles,
    notes,
    createdAt: thing.created_at,
  }
}
