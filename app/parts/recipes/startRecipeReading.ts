import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type NamedThingRow,
  namedThingOf,
  namedThingsRead,
} from '@fendles/client/reads/things/namedThings'
import { thingsOnNoteRead } from '@fendles/client/reads/things/thingsOnNote'
import { type NoteId, newId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { isAiConsentRequired } from '../../base/api/aiConsent'
import { showMessage } from '../../base/frame/appMessage'
import { openRecipeReadings } from '../../base/frame/navigation/openRecipeReadings'
import { followRead } from '../../base/library/followRead'
import { syncFully } from '../../base/library/syncFully'
import { showAiOffMessage } from '../../base/person/aiOffMessage'
import { RECIPE_WORDING } from './recipeWording'
import { openRecipeNetwork } from './service/recipeNetwork'
import { typeInRecipe } from './typeInRecipe'

/** A recipe that couldn't be read from a note. Once `updatedAt` changes, the server has tried again. */
type UnreadRecipe = { id: string; updatedAt: string }

const READING_TIMEOUT_MS = 3 * 60_000

/**
 * Recipes that the person asked to read again, with their `updatedAt` at that time. They are shown as being read until
 * it changes.
 */
const askedAgain = createObservableValue<ReadonlyMap<string, string>>(new Map())

export const retriedRecipes = { get: askedAgain.get, subscribe: askedAgain.subscribe }

export async function startRecipeReading(
  client: LibraryClient,
  noteId: NoteId,
  retried?: UnreadRecipe,
): Promise<void> {
  if (retried) askedAgain.set(new Map(askedAgain.get()).set(retried.id, retried.updatedAt))
  const isReading = await requestReading(client, noteId, retried)
  if (isReading || !retried) return
  const others = new Map(askedAgain.get())
  others.delete(retried.id)
  askedAgain.set(others)
}

/** Returns whether the server has begun to read. */
async function requestReading(
  client: LibraryClient,
  noteId: NoteId,
  retried: UnreadRecipe | undefined,
): Promise<boolean> {
  try {
    // The server can only read what has been sent.
    await client.send()
    const before = retried ?? (await unreadRecipe(client, noteId))
    const { status, hasRemoved } = await openRecipeNetwork().readRecipes(noteId, newId())
    if (status === 'reading') {
      tellIfNoRecipeFound(client, noteId, before)
      if (hasRemoved && !retried) await offerRemovedRecipe(client, noteId)
      return true
    }
    const text = retried ? 'Still no recipe found there' : await nothingToRead(client, noteId)
    showMessage({ kind: 'receipt', text })
  } catch (error) {
    if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading the recipe'))
    else showMessage({ kind: 'failure', text: retried ? TRY_FAILED : START_FAILED })
  }
  return false
}

async function unreadRecipe({ db }: LibraryClient, noteId: NoteId): Promise<UnreadRecipe | null> {
  const [unread] = unreadOf(await readOnce(db, namedThingsRead(noteId)))
  return unread ?? null
}

const unreadOf = (rows: readonly NamedThingRow[]) =>
  rows.flatMap((row) => {
    const named = namedThingOf(row)
    return named?.kind === 'recipe' && named.status === 'none' ? named : []
  })

/** Shows a message if the server finds no recipe, even if the person has left the page by then. */
function tellIfNoRecipeFound(
  client: LibraryClient,
  noteId: NoteId,
  before: UnreadRecipe | null,
): void {
  const named = followRead(client, namedThingsRead(noteId))
  const stop = named.subscribe(() => {
    const found = unreadOf(named.rows()).find(({ updatedAt }) => updatedAt !== before?.updatedAt)
    if (!found) return
    end()
    const { id: namedThingId, saidAs: name, match } = found
    if (match?.noneReason === 'failed') {
      return showMessage({
        kind: 'failure',
        text: NO_ANSWER,
        action: {
          label: RECIPE_WORDING.tryAgain,
          onPress: () => startRecipeReading(client, noteId, found),
        },
      })
    }
    showMessage({
      kind: 'receipt',
      text: before ? 'Still no recipe found there' : 'No recipe found there',
      action: {
        label: RECIPE_WORDING.typeItIn,
        onPress: () => typeInRecipe(client, { noteId, name, namedThingId }),
      },
    })
  })
  const waiting = setTimeout(() => end(), READING_TIMEOUT_MS)
  function end(): void {
    clearTimeout(waiting)
    stop()
  }
}

/** Offers to restore a recipe that the person had removed, because reading the note again doesn't bring it back. */
async function offerRemovedRecipe(client: LibraryClient, noteId: NoteId): Promise<void> {
  // Download first, because the page that opens shows what is on this device.
  await syncFully(client)
  showMessage({
    kind: 'receipt',
    text: 'This note has a recipe that you removed',
    action: { label: 'Review', onPress: async () => openRecipeReadings(noteId) },
  })
}

const CHECK_CONNECTION = 'check your connection'
const TRY_FAILED = failure({ verb: 'try', object: 'again', detail: CHECK_CONNECTION })
const NO_ANSWER = failure({
  verb: 'read',
  object: 'the recipe',
  detail: 'the AI provider didn’t answer',
})
const START_FAILED = failure({
  verb: 'start',
  object: 'reading the recipe',
  detail: CHECK_CONNECTION,
})

async function nothingToRead({ db }: LibraryClient, noteId: NoteId): Promise<string> {
  const things = await readOnce(db, thingsOnNoteRead(noteId))
  return things.some(({ kind }) => kind === 'recipe')
    ? 'This note’s recipe is already read'
    : 'No recipe found in this note. Headings “Ingredients” and “Steps” help.'
}
