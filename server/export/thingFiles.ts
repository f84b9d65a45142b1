import type { NoteId } from '@fendles/core/ids/recordId'
import { addToGroup } from '@fendles/core/values/addToGroup'
import { groupBy } from '@fendles/core/values/groupBy'
import { nextTurn } from '../jobs/nextTurn'
import { pageFileName } from '../notes/actions/noteFileName'
import type { NoteForExportThread } from '../notes/actions/noteToExport'
import type { ZippedFile } from '../notes/actions/zipFiles'
import { conversations, conversationText } from './conversations'
import type { ExportedLibrary } from './exportedLibrary'
import { fendleParts } from './fendlesPage'
import { type LibraryThing, libraryThings } from './libraryThings'
import { mapAhead } from './mapAhead'
import { pairedNotes, pairParts } from './pairedNotes'
import { linkedNotes } from './placedNotes'
import { readRecipeTexts } from './readRecipeTexts'
import { recipeSections } from './recipePage'
import { shoppingList, shoppingParts } from './shoppingList'
import {
  belongingLines,
  type ExportContext,
  type ExportedTask,
  exportedTask,
  type TaskPart,
  taskParts,
  thingBlocks,
} from './thingPages'
import { readTimesMade, timesMadeLines } from './timesMade'
import { textFile } from './zipEntries'

/**
 * Writes everything that isn't a note: a file for each recipe, conversation and list, and one for
 * each other kind of thing, such as a file with all tasks.
 */
export async function* thingFiles(
  library: ExportedLibrary,
  context: ExportContext,
): AsyncGenerator<ZippedFile> {
  const { rows } = library
  const { notes, archivePaths } = context
  const recipes: LibraryThing[] = []
  const tasks: ExportedTask[] = []
  const pages = new Map<string, string[]>()

  /** Links to notes are written relative to `path`, the file's path in the archive. */
  const toWrite = (
    content: NoteForExportThread['content'],
    linked: readonly NoteId[],
    { title = null, path = '' }: Target = {},
  ) => ({ title, content, files: [], notes: notes.pathsFrom(path, linked) })

  /** Recipes and tasks are only collected here and written later. */
  async function writeThings(things: readonly LibraryThing[]): Promise<Map<string, string>> {
    const others = things.filter((thing) => {
      if (thing.kind === 'recipe') recipes.push(thing)
      else if (thing.kind === 'task') tasks.push(exportedTask(thing, context))
      else return true
      return false
    })
    const byPage = [...groupBy(others, ({ page }) => page)]
    const texts = await library.write(
      byPage.map(([, ofPage]) =>
        toWrite(
          ofPage.map((thing) => thingBlocks(thing, context)),
          ofPage.flatMap((thing) => thing.notes),
        ),
      ),
    )
    return new Map(byPage.map(([page], index) => [page, texts[index] ?? '']))
  }

  for await (const written of mapAhead(libraryThings(library), writeThings)) {
    for (const [page, text] of written) addToGroup(pages, page, text)
  }
  const writeTasks = ({ blocks, notes }: TaskPart) => library.write([toWrite([blocks], notes)])
  for await (const [text = ''] of mapAhead(taskParts(tasks), writeTasks)) {
    addToGroup(pages, 'Tasks', text)
  }
  for (const [page, texts] of pages) {
    yield textFile(`${page}.md`, `# ${page}\n\n${texts.join('\n')}`)
  }

  for (const recipe of recipes) {
    await nextTurn()
    const recipeTexts = await readRecipeTexts(rows, recipe.thing.id)
    const title = recipeTexts?.title ?? recipe.thing.name
    const path = archivePaths.placeIn('Recipes', pageFileName(title))
    const parts = recipeSections(recipeTexts, {
      belonging: belongingLines(recipe, context),
      timesMade: timesMadeLines(readTimesMade(rows, recipe, context.zone)),
    })
    const [text = ''] = await library.write([toWrite(parts, recipe.notes, { title, path })])
    yield textFile(path, text)
  }
  for await (const conversation of conversations(library)) {
    const { title, changedAt } = conversation
    const path = archivePaths.placeIn('Conversations', pageFileName(title))
    const content = await conversationText(conversation)
    const toExport = toWrite(content, linkedNotes(content), { title, path })
    const [text = ''] = await library.write([toExport])
    yield textFile(path, text, new Date(changedAt))
  }
  const pairs = pairedNotes(rows)
  const lists = [
    { title: 'Fendles', parts: fendleParts(rows, archivePaths, context.zone) },
    { title: 'Linked notes', parts: [pairParts(pairs, context)], linked: pairs.flat() },
    { title: 'Shopping list', parts: [shoppingParts(shoppingList(rows))] },
  ]
  for (const { title, parts, linked = [] } of lists) {
    const texts: string[] = []
    for (const part of parts) {
      if (part.length === 0) continue
      await nextTurn()
      const target = texts.length === 0 ? { title } : {}
      texts.push(...(await library.write([toWrite(part, linked, target)])))
    }
    if (texts.length > 0) yield textFile(`${title}.md`, texts.join('\n'))
  }
}

type Target = { title?: string | null; path?: string }
