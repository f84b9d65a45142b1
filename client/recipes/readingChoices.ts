import type { ThingId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { isRecord } from '@fendles/core/values/recordOf'
import { readLibraryFact, writeLibraryFact } from '../database/libraryFactTable'
import { libraryFactRead } from '../reads/libraryFactReads'
import type { WriteContext } from '../writes/runWrite'

/**
 * For each recipe found in a source: the saved recipe to which it is added as a new version, or
 * null to save it as a new recipe. Stored on this device until the person saves the found recipes.
 */
export type FoundRecipeChoices = Readonly<Record<string, ThingId | null>>

const nameOf = (jobId: string) => `recipe-choice:${jobId}`

export const readingChoiceRead = (jobId: string) => libraryFactRead(nameOf(jobId))

export function readingChoiceOf([row]: readonly { value: string }[]): FoundRecipeChoices {
  const stored = parsedJson(row?.value)
  return isRecord(stored) ? (stored as FoundRecipeChoices) : {}
}

/** `into: undefined` deselects the recipe. */
export async function chooseFoundRecipe(
  { tx }: WriteContext,
  jobId: string,
  { recipeKey, into }: { recipeKey: string; into: ThingId | null | undefined },
): Promise<void> {
  const value = await readLibraryFact(tx, nameOf(jobId))
  const before = readingChoiceOf(value === null ? [] : [{ value }])
  // JSON.stringify leaves out undefined values.
  await writeLibraryFact(tx, nameOf(jobId), JSON.stringify({ ...before, [recipeKey]: into }))
}

export function forgetReadingChoice({ tx }: WriteContext, jobId: string): Promise<void> {
  return writeLibraryFact(tx, nameOf(jobId), null)
}
