import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { noteContextRead } from '@fendles/client/reads/noteContext'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { showMessage } from '../../base/frame/appMessage'
import { openRecipeReadings } from '../../base/frame/navigation/openRecipeReadings'
import { sentAndDownloaded } from '../../base/library/sentAndDownloaded'
import { showAiOffMessage } from '../../base/person/aiOffMessage'
import { openRecipeNetwork } from './service/recipeNetwork'

/** A recipe of a note that couldn't be read, as it stood when the person asked for it again. */
type UnreadRecipe = { id: string; updatedAt: string }

const NO_MARKS: ReadonlyMap<string, string> = new Map()

/**
 * The recipes that are read again at the person's wish, with the time of their last change. Once the
 * server changes one, its row says by itself how far the reading is.
 */
const askedAgain = createWatchedValue(NO_MARKS)

export const recipesAskedAgain = { get: askedAgain.get, subscribe: askedAgain.subscribe }

/** Has the server read the recipes of a note, and says so where that doesn't begin. */
export async function startRecipeReading(
  client: LibraryClient,
  noteId: NoteId,
  again?: UnreadRecipe,
): Promise<void> {
  if (again) askedAgain.set(new Map(askedAgain.get()).set(again.id, again.updatedAt))
  const isReading = await isReadingBegun(client, noteId, again)
  if (isReading || !again) return
  const others = new Map(askedAgain.get())
  others.delete(again.id)
  askedAgain.set(others)
}

async function isReadingBegun(
  client: LibraryClient,
  noteId: NoteId,
  again: UnreadRecipe | undefined,
): Promise<boolean> {
  try {
    // The server can only read what it has.
    await client.send()
    const { status, hasRemoved } = await openRecipeNetwork().readRecipes(noteId, newId())
    if (status === 'reading') {
      if (hasRemoved && !again) await tellRemoved(client, noteId)
      return true
    }
    const text = again ? 'Still no recipe found there' : await nothingToRead(client, noteId)
    showMessage({ kind: 'receipt', text })
  } catch (error) {
    if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading the recipe'))
    else showMessage({ kind: 'failure', text: again ? TRY_FAILED : START_FAILED })
  }
  return false
}

/** What the person had removed doesn't come back by itself. */
async function tellRemoved(client: LibraryClient, noteId: NoteId): Promise<void> {
  // The page that the offer leads to shows what is on this device.
  await sentAndDownloaded(client)
  showMessage({
    kind: 'receipt',
    text: 'This note has a recipe that you removed',
    action: { label: 'Review', onPress: async () => openRecipeReadings(noteId) },
  })
}

const still = 'check your connection'
const TRY_FAILED = failure({ verb: 'try', object: 'again', still })
const START_FAILED = failure({ verb: 'start', object: 'reading the recipe', still })

async function nothingToRead({ db }: LibraryClient, noteId: NoteId): Promise<string> {
  const things = await readOnce(db, noteContextRead(noteId))
  return things.some(({ kind }) => kind === 'recipe')
    ? 'This note’s recipe is already read'
    : 'No recipe found in this note. Headings “Ingredients” and “Steps” help.'
}
