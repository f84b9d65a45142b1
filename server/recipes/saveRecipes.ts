import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import { sameAddress, urlHost } from '@fendles/core/links/webAddress'
import { normalizeDietTags } from '@fendles/core/recipes/amounts/normalizeDietTags'
import { foldCuisine } from '@fendles/core/recipes/recipeTerms'
import { versionsOf } from '@fendles/core/recipes/records/liveRecords'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { uniqueIdentityKey } from '@fendles/core/things/identityKeys'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { keepPicturesForThing } from '../files/pagePictures'
import type { Thing } from '../operations/thingOf'
import type { AccountRows } from '../storage/accountRows'
import { recipe_origins } from '../storage/serverTables'
import { saveFoundThing } from '../things/saveFoundThing'
import { type Details, detailsOf, writeDetails } from '../things/thingDetails'
import { type Added, addVersion, isTyped, isVersionChanged } from './addVersion'
import { copyWrittenRecipe } from './copyWrittenRecipes'
import { contentHashOf } from './reading/recipeVersion'
import { findOrigins, findPastedOrigin, isInText, matchAlike, type Origin } from './recipeOrigins'
import { type Context, recipeRecords } from './recipeRecords'
import { NO_NAME, type Note, type NoteRecipe, OWN_TEXT } from './recipesOfNote'
import { writeWaitingJob } from './sourceJobs'

export type SavedRecipe = { recipe: NoteRecipe } & (
  | ({ recipeId: ThingId } & Added)
  /** The person had deleted the recipe or removed it from the note, so it isn't saved again. */
  | { recipeId: ThingId; outcome: 'removed' }
  /** The person may still be writing, so the recipe is read again later. */
  | { recipeId: ThingId; outcome: 'later' }
)

type Options = {
  /** Whether the person asked for the recipes. If so, recipes from pages and files are updated too. */
  isAsked: boolean
  isBeingWritten: boolean
}

/** A source with more recipes is probably a book. The person chooses from it or asks for all. */
export const MAX_UNASKED_RECIPES = 10

/**
 * Saves a recipe found in a note, or updates the one saved before. Returns null if the source has so many recipes that
 * the person has to choose.
 */
export function followRecipe(
  context: Context,
  note: Note,
  { recipe, recipes, ...options }: Options & { recipe: NoteRecipe; recipes: readonly NoteRecipe[] },
): SavedRecipe | null {
  const origins = findOrigins(context, note.id, recipes)
  const origin = origins.get(recipe)
  if (origin) return followKnown(context, note, { recipe, origin, ...options })
  const newRecipes = recipes.filter((one) => !origins.has(one))
  // The person chooses from a PDF, so what they left out isn't new. A note grows by one recipe at a time.
  const { isPdf } = recipe.source
  const unasked = (isPdf ? recipes : newRecipes).filter(({ source }) => source === recipe.source)
  const isAskedForAll = options.isAsked && !isPdf
  if (unasked.length > MAX_UNASKED_RECIPES && !isAskedForAll) return null
  const pasted = findPastedOrigin(context, note.id, recipe)
  if (pasted) return followPasted(context, note, { recipe, ...pasted })
  return saveRecipe(context, note, recipe, { newRecipes, isOnly: recipes.length === 1 })
}

/** A recipe moves with its text. If the text was copied, each note has its own recipe with the person's corrections. */
function followPasted(
  context: Context,
  note: Note,
  { recipe, origin, isCut }: { recipe: NoteRecipe; origin: Origin; isCut: boolean },
): SavedRecipe {
  if (!isCut) {
    const copied = copyWrittenRecipe(context, origin, note.id)
    return saveRecipe(context, note, recipe, { origin: copied })
  }
  // Also forgets that the recipe was once removed from this note, for example when a merge was undone.
  const links = [origin.note_id, note.id].map((id) => pairId(id, origin.recipe_id))
  context.rows.removeAll(thingLinks, links)
  return saveRecipe(context, note, recipe, { origin })
}

type Known = Options & { recipe: NoteRecipe; origin: Origin }

function followKnown(
  context: Context,
  note: Note,
  { recipe, origin, isAsked, isBeingWritten }: Known,
): SavedRecipe {
  const { recipe_id: recipeId, version_id: versionId } = origin
  if (!removalReason(context, note, recipeId)) {
    const isSame = origin.source_version === recipe.version
    const isNoteText = recipe.source.origin === 'person'
    // Pages change for many reasons, so recipes from them are only updated when somebody asks.
    if (isSame || (!isAsked && !isNoteText))
      return { recipe, recipeId, outcome: 'current', versionId }
    // The person's changes have to be carried over to each new version, so wait until they have stopped writing.
    const mayWait = !isAsked && isBeingWritten
    if (mayWait && isVersionChanged(versionId, recipeRecords(context.rows, recipeId))) {
      // Remember what the text says now, so that the recipe is still recognized if more of it changes until then.
      const source_version = contentHashOf(recipe.version)
      context.rows.update(recipe_origins, origin.id, { recipe_key: recipe.key, source_version })
      return { recipe, recipeId, outcome: 'later' }
    }
  }
  return saveRecipe(context, note, recipe, { origin })
}

export function saveRecipe(
  context: Context,
  note: Note,
  recipe: NoteRecipe,
  {
    origin = null,
    newRecipes = [recipe],
    isOnly = false,
  }: { origin?: Origin | null; newRecipes?: readonly NoteRecipe[]; isOnly?: boolean },
): SavedRecipe {
  const earlier = origin?.recipe_id ?? earlierRecipe(context, note, { recipe, newRecipes, isOnly })
  if (earlier && removalReason(context, note, earlier)) {
    writeWaitingJob(context, note.id, { recipeId: earlier, recipe })
    return { recipe, recipeId: earlier, outcome: 'removed' }
  }
  const recipeId = earlier ?? makeThing(context, note, recipe)
  return addToRecipe(context, note, { recipe, recipeId, origin })
}

/**
 * Saves a recipe found in a source as a version of the recipe `recipeId`. `origin` can belong to another recipe. From
 * now on, the source's recipe belongs to this one.
 */
export function addToRecipe(
  context: Context,
  note: Note,
  { recipe, recipeId, origin }: { recipe: NoteRecipe; recipeId: ThingId; origin: Origin | null },
): Extract<SavedRecipe, Added> {
  const { rows, now } = context
  const before = rows.find(things, recipeId)
  if (!before) throw new Error('The recipe was deleted while its source was being read.')
  const ownOrigin = origin?.recipe_id === recipeId ? origin : null
  const lastId = lastVersionId(context, { recipe, recipeId, origin: ownOrigin })
  // Keeps a name that the person gave the recipe. A name from the source is updated.
  const isNamedBySource =
    before.name_status !== 'corrected' && lastId !== null && titleOf(rows, lastId) === before.name
  const name = isNamedBySource && recipe.name !== NO_NAME ? recipe.name : before.name
  const source = { noteId: note.id, recipe: { ...recipe, name }, lastId }
  const added = addVersion(context, before, source)
  link(context, note, { recipe, recipeId })
  if (added.outcome === 'saved') {
    const isShown = added.selection !== 'kept'
    if (isShown && before.name !== name) rows.update(things, recipeId, { name, updated_at: now })
    changeDetails(context, recipeId, recipe)
  }
  // The origin's id contains the recipe's name, which may have changed.
  if (origin) rows.remove(recipe_origins, origin.id)
  rows.save(recipe_origins, {
    // Two recipes in a note can swap their names, so the key alone may belong to another one.
    id: `${note.id}/${recipe.key}/${recipeId}`,
    note_id: note.id,
    recipe_key: recipe.key,
    recipe_id: recipeId,
    version_id: added.versionId,
    // If the source contained less than before, read it again next time.
    source_version: added.outcome === 'less' ? '' : recipe.version,
  })
  return { recipe, recipeId, ...added }
}

/** The latest version that was read from the same source. Several notes can contain the same page. */
function lastVersionId(
  { rows }: Context,
  { recipe, recipeId, origin }: { recipe: NoteRecipe; recipeId: ThingId; origin: Origin | null },
): string | null {
  const own = origin?.version_id ?? null
  if (recipe.source.origin === 'person') return own
  const isSameSource = Sql`"recipe_id" = ? AND "recipe_key" = ?`
  const ids = rows
    .where(recipe_origins, isSameSource, recipeId, recipe.key)
    .map(({ version_id }) => version_id)
  // Later ids are greater.
  return [...ids, ...(own ? [own] : [])].toSorted(compareTexts).at(-1) ?? null
}

function titleOf(rows: AccountRows, versionId: string): string | undefined {
  return JSON.parse(rows.find(recipe_records, versionId)?.content ?? '{}').title
}

/** How the person removed a recipe from a note. Null if they haven't. */
export function removalReason({ rows }: Context, note: Note, recipeId: ThingId): string | null {
  if (rows.find(things, recipeId)?.deleted_at !== null) return 'removed_recipe'
  const link = rows.find(thingLinks, pairId(note.id, recipeId))
  return link && link.deleted_at !== null ? 'removed_link' : null
}

/**
 * Finds a recipe that was saved before this note was read: one from the same page, or one that was already linked to
 * the note.
 */
function earlierRecipe(
  { rows }: Context,
  note: Note,
  {
    recipe,
    newRecipes,
    isOnly,
  }: { recipe: NoteRecipe; newRecipes: readonly NoteRecipe[]; isOnly: boolean },
): ThingId | null {
  const { url } = recipe.source
  const ofSite = Sql`"kind" = 'recipe' AND "deleted_at" IS NULL
    AND instr(json_extract("attributes", '$.sourceUrl'), ?) > 0`
  const name = foldName(recipe.name)
  const host = urlHost(url)
  // Links to the same page may differ in tracking parameters.
  const samePage = host
    ? rows
        .where(things, ofSite, host)
        .find(
          (thing) =>
            foldName(thing.name) === name &&
            sameAddress(String(detailsOf(thing).attributes.sourceUrl), url),
        )
    : undefined
  if (samePage) return samePage.id
  const taken = new Set(
    rows.where(recipe_origins, Sql`"note_id" = ?`, note.id).map(({ recipe_id }) => recipe_id),
  )
  const linked = rows.where(thingLinks, Sql`"item_id" = ?`, note.id).flatMap((link) => {
    const thing = rows.find(things, link.entity_id)
    if (thing?.kind !== 'recipe' || taken.has(thing.id)) return []
    const origins = rows.where(recipe_origins, Sql`"recipe_id" = ?`, thing.id)
    // The recipe of another note that was merged into this one, until the merge was undone.
    const isOfOtherNote = link.deleted_at !== null && origins.length > 0
    // The person added a recipe that is written in another note.
    const isWrittenElsewhere =
      recipe.source.id === OWN_TEXT && origins.some((origin) => isInText({ rows }, origin))
    return isOfOtherNote || isWrittenElsewhere ? [] : { thing, origins }
  })
  const ofNote = linked.map(({ thing }) => thing)
  // A note that was merged into this one may have called the recipe something else.
  const origins = linked.flatMap((one) => one.origins)
  const alike = matchAlike({ rows }, newRecipes, new Set(origins))
  const earlier = alike.get(recipe)
  if (earlier) return earlier.recipe_id
  const matched = new Set([...alike.values()].map(({ recipe_id }) => recipe_id))
  const named = ofNote.find(({ id, name: other }) => !matched.has(id) && foldName(other) === name)
  if (named) return named.id
  // If only one recipe was found and only one is linked, they match even if their names differ, unless their lines were
  // compared above. But if somebody typed one in and later writes another in the note, both are kept.
  const [only, ...others] = ofNote
  if (!isOnly || !only || others.length > 0 || origins.length > 0) return null
  const isOther = recipe.source.origin === 'person' && wasTypedIn(rows, only)
  return isOther ? null : only.id
}

function wasTypedIn(rows: AccountRows, thing: Thing): boolean {
  return versionsOf(recipeRecords(rows, thing.id)).some(({ content }) => isTyped(thing, content))
}

function makeThing({ rows, now }: Context, note: Note, { name }: NoteRecipe): ThingId {
  const id: ThingId = newId()
  rows.insert(things, {
    id,
    name,
    kind: 'recipe',
    // Several recipes may have the same name.
    normalized_name: uniqueIdentityKey(),
    created_by: 'llm',
    origin: 'found',
    created_at: note.created_at,
    updated_at: now,
  })
  return id
}

type Saved = { recipe: NoteRecipe; recipeId: ThingId }

function link(context: Context, note: Note, { recipe, recipeId }: Saved): void {
  const { rows } = context
  if (rows.find(thingLinks, pairId(note.id, recipeId))) return
  const { origin, fileId } = recipe.source
  const isOfPage = origin === 'external' && fileId === null
  const at = origin === 'person' ? rangeOf(note.content, recipe.name) : {}
  const foundIn = isOfPage ? 'source' : 'note'
  const { name } = recipe
  saveFoundThing(context, note, { kind: 'recipe', name, earlierId: recipeId, foundIn, at })
  if (fileId) {
    rows.update(thingLinks, pairId(note.id, recipeId), { found_in_attachment_id: fileId })
  }
}

function rangeOf(text: string, name: string): { charStart?: number; charEnd?: number } {
  const start = text.indexOf(name)
  return start === -1 ? {} : { charStart: start, charEnd: start + name.length }
}

function changeDetails(context: Context, recipeId: ThingId, { found, source }: NoteRecipe): void {
  const thing = context.rows.find(things, recipeId)
  if (!thing) return
  const dietary = normalizeDietTags(found.dietary)
  const details: Details = {
    totalMinutes: found.totalMinutes ?? undefined,
    prepMinutes: found.prepMinutes ?? undefined,
    cookMinutes: found.cookMinutes ?? undefined,
    cuisine: foldCuisine(found.cuisine) ?? undefined,
    mealType: found.mealType ?? undefined,
    dietary: dietary.length > 0 ? dietary : undefined,
    imageUrl: source.imageUrl ?? undefined,
    sourceUrl: source.url ?? undefined,
  }
  // Only write changed values. Otherwise changes that somebody makes at the same time could be refused.
  const { attributes } = detailsOf(thing)
  const changed = Object.entries(details).filter(
    ([name, value]) => value !== undefined && !isSameValue(attributes[name], value),
  )
  const from = source.origin === 'external' ? 'source_page' : 'note'
  writeDetails(context, thing, Object.fromEntries(changed), from)
  keepPicturesForThing(context.rows, recipeId, details)
}
