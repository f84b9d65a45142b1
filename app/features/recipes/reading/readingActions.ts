import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { appLog } from '@fendles/app/base/frame/appLog'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { openRecipe } from '@fendles/app/parts/recipes/openRecipe'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteReading } from '@fendles/client/recipes/noteReadings'
import { forgetReadingChoice } from '@fendles/client/recipes/readingChoices'
import { type NoteId, newId, type ThingId } from '@fendles/core/ids/recordId'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import type { ReadingAnswer, ReadingSelectionRequest } from '@fendles/core/wire/recipes'
import { aiOff } from '@fendles/core/wording/aiOff'
import { asLine } from '@fendles/core/wording/typography'
import type { FoundRecipe } from './foundRecipes'
import { NOT_READ } from './readingState'

// If one of these functions fails, it shows a message itself.

type Options = { noteId: NoteId; reading: NoteReading; reader: RecipeReader }

/** Only starts the reading. Its progress arrives through sync. */
export async function readNoteAgain(client: LibraryClient, options: Options): Promise<void> {
  // The server carries the person's changes over to the new version, so it needs all of them.
  const { kind } = await syncFully(client)
  if (kind !== 'updated') return fail(whyNotSynced(kind))
  try {
    await (options.reading.isLinked ? readRecipe(client, options) : readNote(client, options))
  } catch (error) {
    if (isAiConsentRequired(error)) return tellAiOff()
    appLog.warn('recipe.read_note_again', { cause: String(error) })
    fail('The request may not have reached the server. Try again; your note is still saved.')
  }
}

async function readRecipe(client: LibraryClient, { noteId, reading, reader }: Options) {
  const { recipeId } = reading
  const earlier = await reader.sourceReading(recipeId)
  // If the last request may not have reached the server, send its id again, so that the server
  // doesn't read twice. If `reading.job` has that id, the request did arrive.
  const mayBeLost = earlier?.status === 'request_unknown' && earlier.requestId !== reading.job?.id
  const requestId = mayBeLost ? earlier.requestId : newId()
  const network = openRecipeNetwork(client)
  const request = { requestId, itemId: noteId, network }
  const { status } = await reader.startSourceJob(recipeId, request)
  if (status === 'consent_required') tellAiOff()
  else if (isRefusal(status)) fail(REFUSALS[status])
}

/**
 * For a recipe that the person removed: reads the whole note. If the server finds the recipe again,
 * the person can restore it.
 */
async function readNote(client: LibraryClient, { noteId }: Options) {
  await openRecipeNetwork(client).readRecipes(noteId, newId())
}

const REFUSALS = {
  needs_review: 'Choose a recipe version or review its saved details before reading again.',
  not_found: NOT_READ,
  source_unavailable: NOT_READ,
  idempotency_conflict: NOT_READ,
}

function isRefusal(status: ReadingAnswer['status']): status is keyof typeof REFUSALS {
  return status in REFUSALS
}

type OfJob = { recipeId: ThingId; jobId: string }

export async function cancelReading(client: LibraryClient, { recipeId, jobId }: OfJob) {
  try {
    await openRecipeNetwork(client).cancelSourceJob(recipeId, jobId)
  } catch {
    fail('Could not cancel reading. Try again.')
  }
}

export async function saveChosenRecipes(
  client: LibraryClient,
  { recipeId, jobId }: OfJob,
  selection: ReadingSelectionRequest,
): Promise<void> {
  try {
    const answer = await openRecipeNetwork(client).select(recipeId, jobId, selection)
    if (answer.status === 'incomplete') return fail(answer.reason ?? FOUND_LESS)
    if (answer.status !== 'ready') return fail(CHANGED)
    await client.write(forgetReadingChoice, jobId)
    const { kind } = await syncFully(client)
    if (kind !== 'updated') return fail(`Recipes were saved. ${whyNotSynced(kind)}`)
    showMessage({ kind: 'receipt', text: 'Recipes saved' })
    const [only, ...others] = selection.choices
    const updatedRecipeId = others.length === 0 && only?.existingRecipe?.recipeId
    if (updatedRecipeId) openRecipe(updatedRecipeId)
  } catch {
    fail('Could not save these recipes. Try again.')
  }
}

const FOUND_LESS = 'Nothing was saved. The new reading found less than your saved recipe.'
const CHANGED =
  'Could not save these recipes. The source may have changed. Check the saved recipes again and confirm your choice.'

/** Restores a recipe that the person deleted, or only removed from the note. */
export async function restoreFoundRecipe(
  client: LibraryClient,
  { recipeId, jobId }: OfJob,
  { key, sourceOrigin, candidate }: FoundRecipe,
): Promise<boolean> {
  if (!candidate?.restore) return false
  const { what, done } = restoreWording(candidate.unavailableReason)
  try {
    const request = { ...candidate.restore, key, sourceOrigin }
    const { status } = await openRecipeNetwork(client).restore(recipeId, jobId, request)
    if (status !== 'ready') {
      fail(`Could not restore this ${what}. It may have changed; check the comparison again.`)
      return false
    }
    const { kind } = await syncFully(client)
    if (kind === 'updated') showMessage({ kind: 'receipt', text: done })
    else fail(`The ${what} was restored on the server. ${whyNotSynced(kind)}`)
    return true
  } catch {
    fail(`Could not restore this ${what}.`)
    return false
  }
}

export function restoreWording(reason: string | undefined) {
  return reason === 'removed_link'
    ? {
        what: 'recipe link',
        done: 'Recipe link restored',
        title: 'Restore this recipe link?',
        message:
          'The link between this saved recipe and the note will be restored. Your recipe choices will stay here.',
      }
    : {
        what: 'recipe',
        done: 'Saved recipe restored',
        title: 'Restore this saved recipe?',
        message:
          'The saved recipe will be restored and linked to this note. Your current recipe choices will stay here.',
      }
}

const fail = (text: string) => showMessage({ kind: 'failure', text: asLine(text) })
const tellAiOff = () => showAiOffMessage(aiOff.needs('Reading the recipe'))
