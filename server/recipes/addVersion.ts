import { isoNow } from '@fendles/core/dates/rowTime'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { firstVersionOf } from '@fendles/core/recipes/older/firstVersion'
import type { LoadedRecipe, VersionRecord } from '@fendles/core/recipes/reader/loadRecipe'
import { apartVersionIdsOf } from '@fendles/core/recipes/records/apartVersionIdsOf'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { liveRecordsOf, versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { KINDS_OF_COOKING } from '@fendles/core/recipes/records/recipeContext'
import { wholeBatch } from '@fendles/core/recipes/records/recipeServings'
import type {
  CarryEntry,
  RecipeRecord,
  RecipeRecordContent,
  RecipeSelection,
  RecipeVersion,
  SourceJob,
} from '@fendles/core/recipes/records/recordContents'
import { savedChangesOf, withSavedChanges } from '@fendles/core/recipes/records/savedChanges'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { sortShopping } from '../operations/sortShopping'
import type { Thing } from '../operations/thingOf'
import { carryChanges } from './carryChanges'
import { carryFacts } from './carryFacts'
import { changeListedRecipe } from './changeListedRecipe'
import { hasLines } from './reading/foundRecipe'
import { readVersion, type SourceRecipe } from './reading/recipeVersion'
import { type Context, recipeRecords, writeRecipeRecord } from './recipeRecords'
import type { RecipeSource } from './recipesOfNote'
import { storedRecipe } from './storedRecipe'

/**
 * "current" means that nothing has changed. "less" means that a page or file has lost much of its recipe, so its new
 * content wasn't saved.
 */
export type Added =
  | { outcome: 'current' | 'less'; versionId: string }
  | ({ outcome: 'saved'; versionId: string } & Shown)

type Shown = Pick<SourceJob, 'selection' | 'carryFailed' | 'carryOverId'>

type Reading = {
  /** The note that contains the recipe, or the recipe's own id if somebody typed it in. */
  noteId: string
  recipe: SourceRecipe & { source: Pick<RecipeSource, 'origin'> }
  /** The version that was last created from the same source. */
  lastId: string | null
}

/** Adds what was read from a recipe's source, unless it is the same as before, and updates the shopping list. */
export function addVersion(context: Context, thing: Thing, reading: Reading): Added {
  const added = changeListedRecipe(context, thing.id, () => addReading(context, thing, reading))
  // Each call sorts some of the new lines, until none are left.
  while (sortShopping(context.rows, context.now));
  return added
}

function addReading(context: Context, thing: Thing, { noteId, recipe, lastId }: Reading): Added {
  createFirstVersion(context, thing)
  const records = recipeRecords(context.rows, thing.id)
  const versions = versionsOf(records)
  const last = versions.find(({ id }) => id === lastId)
  if (last?.content.sourceVersion === recipe.version) {
    return { outcome: 'current', versionId: last.id }
  }
  const [selection] = liveRecordsOf(records, 'selection')
  const shownVersion =
    versions.find(({ id }) => id === selection?.content.sourceRevisionId) ?? versions[0]
  const isOwn = recipe.source.origin === 'person'
  // Never replace a version that is older than the shown one. To a device with unsent corrections, it would look as if
  // the person had gone back to that version, and the corrections wouldn't be applied to it.
  const isOlder = last !== undefined && last.createdAt < (shownVersion?.createdAt ?? '')
  const replacesLast = isOwn && last !== undefined && !isOlder && !isVersionInUse(last.id, records)
  const before = replacesLast ? last : shownVersion
  const content = readVersion(recipe, { sourceId: noteId, before: before?.content ?? null })
  // The source or our parser has changed, but the recipe is the same.
  if (last && isSameRecipe(content, last.content)) return { outcome: 'current', versionId: last.id }
  // A page with less content may be incomplete. If the person deleted something from their own text, they meant it.
  if (last && !isOwn && containsLess(content, last.content)) {
    return { outcome: 'less', versionId: last.id }
  }
  const added: VersionRecord = { id: replacesLast ? last.id : newId(), content }
  const recipeBefore = storedRecipe(context.rows, thing.id)
  writeRecipeRecord(context, thing.id, added)
  if (replacesLast) deleteMatchedFoods(context, last.id, records)
  const saved = { outcome: 'saved', versionId: added.id } as const
  if (!shownVersion) {
    const whole = wholeBatch(added.id, content.yield)
    writeRecipeRecord(context, thing.id, { id: newId(), content: whole })
    return saved
  }
  const replacing = { records, recipeBefore, from: shownVersion, to: added, isOwn }
  return { ...saved, ...replaceShown(context, thing, replacing) }
}

type Replacing = {
  /** The recipe's records, as they were before `to` was saved. */
  records: readonly RecipeRecord[]
  /** What the recipe's page showed then. */
  recipeBefore: LoadedRecipe | null
  from: VersionRecord
  to: VersionRecord
  /** Whether the person wrote the recipe's source themselves, such as a note. */
  isOwn: boolean
}

/** Carries the person's changes over from the shown version to the new one, and shows the new one if possible. */
function replaceShown(
  context: Context,
  thing: Thing,
  { records, recipeBefore, from, to, isOwn }: Replacing,
): Shown {
  const changes = savedChangesOf(records, from.id)
  const unanswered = unansweredOn(records, from.id)
  const isInPlace = to.id === from.id
  const edited = withSavedChanges(from.content, changes)
  // The recipe couldn't be read, so the person typed it in. Those lines don't belong to what was read now.
  const isFilledIn = !hasLines(from.content) && hasLines(edited)
  const carried =
    isInPlace || isFilledIn
      ? null
      : carryChanges(context, thing.id, { from, to, changes, unanswered, isOwn })
  if (!isInPlace && recipeBefore?.status === 'ready' && recipeBefore.id === from.id) {
    const personal = savedChangesOf(recipeRecords(context.rows, thing.id), to.id)
    carryFacts(context, thing.id, { from: recipeBefore, to, changes: personal })
  }
  const isFailed = carried?.carryOver.content.status === 'failed'
  const neverShown = apartVersionIdsOf(records)
  const newest = versionsOf(records).find(({ id }) => !neverShown.has(id))
  // Keep showing the old version if the changes to it couldn't be carried over, or if the person
  // went back to it from a newer one. Also keep it if it was typed in and the new version wasn't.
  const keepsShown =
    isFailed || isFilledIn || newest?.id !== from.id || (!isOwn && isTyped(thing, from.content))
  if (!keepsShown) {
    const [selection] = liveRecordsOf(records, 'selection')
    const servings = {
      before: edited.yield,
      after: composeRecipe(to.content, carried?.changes ?? []).yield,
    }
    const moved = movedSelection(selection?.content ?? null, to.id, servings)
    writeRecipeRecord(context, thing.id, { id: selection?.id ?? newId(), content: moved })
    clearApartMarks(context, thing.id, records)
  }
  return {
    selection: keepsShown ? 'kept' : 'moved',
    ...(isFailed && { carryFailed: true }),
    ...(carried && { carryOverId: carried.carryOver.id }),
  }
}

/** Whether a person typed this version in. Also works for recipes saved before recipes had versions. */
export function isTyped({ id, created_by }: Thing, { kind, sourceId }: RecipeVersion): boolean {
  return sourceId === id || (kind === 'legacy_revision' && created_by === 'user')
}

/**
 * Creates the first version of an older recipe, saved before recipes had versions. Returns the version's id, or null if
 * the recipe already has a version or has no content.
 */
export function createFirstVersion(
  context: Context,
  { id, name, attributes }: Thing,
): string | null {
  if (versionsOf(recipeRecords(context.rows, id)).length > 0) return null
  const first = firstVersionOf({ recipeId: id, name, attributes: JSON.parse(attributes) })
  if (!first) return null
  // The next version may be added at the same time, and must count as the newer one.
  const earlier = isoNow(new Date(Date.parse(context.now) - 1))
  writeRecipeRecord({ ...context, now: earlier }, id, first.version)
  writeRecipeRecord(context, id, first.selection)
  return first.version.id
}

/** Whether the person has corrected this version, or entered facts about its ingredients. */
export function isVersionChanged(versionId: string, records: readonly RecipeRecord[]): boolean {
  const isOfCooking = ({ content }: RecipeRecord) =>
    KINDS_OF_COOKING.some((kind) => kind === content.kind)
  return isVersionInUse(
    versionId,
    records.filter((record) => !isOfCooking(record)),
  )
}

/** A version that the person has changed or cooked must not be overwritten. */
function isVersionInUse(versionId: string, records: readonly RecipeRecord[]): boolean {
  return records.some(
    ({ content, deletedAt }) =>
      deletedAt === null &&
      content.kind !== 'selection' &&
      !isMatchedFood(content) &&
      'sourceRevisionId' in content &&
      content.sourceRevisionId === versionId,
  )
}

/** Whether a device matched this food to an ingredient. That isn't a change by the person. */
export function isMatchedFood(content: RecipeRecordContent): boolean {
  return content.kind === 'nutrition_evidence' && content.foodOrigin === 'automatic'
}

/** Deletes the foods that were matched to a version's previous text. Devices then match foods to its new text. */
function deleteMatchedFoods(
  { rows, now }: Context,
  versionId: string,
  records: readonly RecipeRecord[],
): void {
  for (const { id, content, deletedAt, revision } of records) {
    if (deletedAt !== null || !isMatchedFood(content) || !('sourceRevisionId' in content)) continue
    if (content.sourceRevisionId !== versionId) continue
    rows.update(recipe_records, id, { deleted_at: now, updated_at: now, revision: revision + 1 })
  }
}

function isSameRecipe(after: RecipeVersion, before: RecipeVersion): boolean {
  return isSameValue({ ...after, sourceVersion: before.sourceVersion }, before)
}

/** Whether a source has lost much of its recipe, for example because of a paywall. */
function containsLess(after: RecipeVersion, before: RecipeVersion): boolean {
  const stepsLength = ({ steps }: RecipeVersion) =>
    steps.reduce((sum, { text }) => sum + text.length, 0)
  return (
    after.ingredients.length * 2 < before.ingredients.length ||
    stepsLength(after) * 2 < stepsLength(before)
  )
}

function unansweredOn(records: readonly RecipeRecord[], versionId: string): CarryEntry[] {
  const onVersion = liveRecordsOf(records, 'carry_over').filter(
    ({ content }) => content.toVersionId === versionId && content.fromVersionId !== versionId,
  )
  const open = onVersion.flatMap(({ content }) =>
    content.entries.filter(({ outcome, answer }) => outcome === 'not_carried' && answer === null),
  )
  return [...new Map(open.map((entry) => [entry.changeId, entry])).values()]
}

type Servings = { before: number | null; after: number | null }

/** Keeps the number of servings that the person chose. */
function movedSelection(
  selection: RecipeSelection | null,
  versionId: string,
  { before, after }: Servings,
): RecipeSelection {
  const whole = wholeBatch(versionId, after)
  const chosen = selection?.cookingServings ?? null
  if (!selection || chosen === null || chosen === before || !after)
    return { ...selection, ...whole }
  const { portion } = selection
  const fits = portion?.kind === 'servings' && portion.amount <= chosen
  const batch = { cookingServings: chosen, batchScale: chosen / after }
  return { ...selection, ...whole, ...batch, portion: fits ? portion : whole.portion }
}

/**
 * Clears the marks that keep versions from being shown automatically. Called once a newer version
 * is shown.
 */
function clearApartMarks(
  context: Context,
  recipeId: ThingId,
  records: readonly RecipeRecord[],
): void {
  for (const { id, content } of liveRecordsOf(records, 'source_job', 'carry_over')) {
    const isApart =
      content.kind === 'source_job'
        ? content.savedVersionId !== undefined
        : content.status === 'failed'
    if (!isApart || content.apartCleared) continue
    writeRecipeRecord(context, recipeId, { id, content: { ...content, apartCleared: true } })
  }
}
