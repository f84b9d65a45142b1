import type { NoteId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import type { RecipeVersion } from '@fendles/core/recipes/records/recordContents'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { refreshNote } from '../notes/changeNoteText'
import { recipe_origins } from '../storage/serverTables'
import { contentHashOf, readVersion, versionOf } from './reading/recipeVersion'
import type { Context } from './recipeRecords'
import { type NoteRecipe, OWN_TEXT, recipesFoundInText } from './recipesOfNote'

export type Origin = StoredRow<typeof recipe_origins>

/** A changed recipe is an earlier one with another name if it still has at least this share of the earlier one's lines. */
const MIN_LIKENESS = 0.55
/** How much the same name adds to the share of the lines. It is enough if no other recipe is more similar. */
const SAME_NAME = MIN_LIKENESS
/** A pasted recipe needs the same name and three quarters of the lines: many soups are called "Soup". */
const MIN_PASTED_LIKENESS = SAME_NAME + 0.75
/** If more recipes than this have changed, only their names are compared. */
const MAX_COMPARED = 10

type Identify = (recipe: { key: string; version: string }) => string
const byKey: Identify = ({ key }) => key
const byKeyAndContent: Identify = ({ key, version }) => `${key} ${contentHashOf(version)}`
/** Recognizes a recipe that was renamed, or whose note was, if it is named after its note. */
const bySourceAndContent: Identify = ({ key, version }) =>
  `${sourceOfKey(key)} ${contentHashOf(version)}`

/** Finds which recipes in a note have been saved before, and as which `recipe_id`. */
export function findOrigins(
  { rows }: Pick<Context, 'rows'>,
  noteId: NoteId,
  recipes: readonly NoteRecipe[],
): Map<NoteRecipe, Origin> {
  const unmatched = new Set(rows.where(recipe_origins, Sql`"note_id" = ?`, noteId))
  const originByRecipe = new Map<NoteRecipe, Origin>()
  const take = (recipe: NoteRecipe, origin: Origin | undefined) => {
    if (!origin || originByRecipe.has(recipe) || !unmatched.delete(origin)) return
    originByRecipe.set(recipe, origin)
  }
  const match = (identify: Identify) => {
    const origins = new Map(
      [...unmatched].map((origin) => {
        const { recipe_key: key, source_version: version } = origin
        return [identify({ key, version }), origin]
      }),
    )
    for (const recipe of recipes) take(recipe, origins.get(identify(recipe)))
  }
  match(byKeyAndContent)
  match(bySourceAndContent)
  const changed = recipes.filter((recipe) => !originByRecipe.has(recipe))
  for (const [recipe, origin] of matchAlike({ rows }, changed, unmatched)) take(recipe, origin)
  match(byKey)
  return originByRecipe
}

const sourceOfKey = (key: string) => key.split(' ', 1)[0]

/**
 * Matches changed recipes with earlier ones that are probably the same, the most similar first. The name alone isn't
 * enough: a recipe can be renamed and its old name given to a new one.
 */
export function matchAlike(
  { rows }: Pick<Context, 'rows'>,
  changed: readonly NoteRecipe[],
  earlier: ReadonlySet<Origin>,
  minLikeness = MIN_LIKENESS,
): Map<NoteRecipe, Origin> {
  const matches = new Map<NoteRecipe, Origin>()
  if (earlier.size === 0 || changed.length > MAX_COMPARED) return matches
  const parsed = changed.map((recipe) => ({
    recipe,
    lines: linesOf(readVersion(recipe, { sourceId: '', before: null })),
  }))
  const pairs = [...earlier].flatMap((origin) => {
    const { recipe_key: key, version_id: versionId } = origin
    const ofSource = parsed.filter(({ recipe }) => recipe.source.id === sourceOfKey(key))
    const content = ofSource.length > 0 && rows.find(recipe_records, versionId)?.content
    if (!content) return []
    const before = linesOf(JSON.parse(content))
    return ofSource.map(({ recipe, lines }) => {
      const isEmpty = lines.size === 0 || before.size === 0
      const isUnchanged = contentHashOf(recipe.version) === contentHashOf(origin.source_version)
      // A recipe without lines can have become any other.
      const likeness = isEmpty ? MIN_LIKENESS : lines.intersection(before).size / before.size
      const withName = likeness + (recipe.key === key ? SAME_NAME : 0)
      // No other match can reach 2.
      return { recipe, origin, likeness: isUnchanged ? 2 : withName }
    })
  })
  const unmatched = new Set(earlier)
  for (const { recipe, origin, likeness } of pairs.toSorted((a, b) => b.likeness - a.likeness)) {
    if (likeness < minLikeness || matches.has(recipe) || !unmatched.delete(origin)) continue
    matches.set(recipe, origin)
  }
  return matches
}

type Pasted = {
  origin: Origin
  /** Whether the text was cut there, so that the recipe has moved. Otherwise it was copied. */
  isCut: boolean
}

/** Finds the recipe whose text was pasted into this note, from another note or from elsewhere in this one. */
export function findPastedOrigin(
  { rows, now }: Context,
  noteId: NoteId,
  recipe: NoteRecipe,
): Pasted | null {
  if (recipe.source.id !== OWN_TEXT) return null
  const content = contentHashOf(recipe.version)
  const isExact = (origin: Origin) => Number(contentHashOf(origin.source_version) === content)
  const isSimilar = Sql`instr("source_version", ?) = 1 OR "recipe_key" = ?`
  const similar = rows
    .where(recipe_origins, isSimilar, content, recipe.key)
    .toSorted((one, other) => isExact(other) - isExact(one))
    .slice(0, MAX_COMPARED)
    .filter((origin) => isStillLinked({ rows }, origin))
  const findIn = (origins: readonly Origin[]) =>
    matchAlike({ rows }, [recipe], new Set(origins), MIN_PASTED_LIKENESS).get(recipe)
  const moved = findIn(
    similar.filter(
      (origin) => origin.note_id !== noteId && isCut({ rows, now }, origin, recipe.version),
    ),
  )
  if (moved) return { origin: moved, isCut: true }
  // The recipe of a note that was merged into this one is already on this note, so it isn't copied.
  const isMerged = (origin: Origin) =>
    !isInText({ rows }, origin) && isStillLinked({ rows }, { ...origin, note_id: noteId })
  const copied = findIn(similar.filter((origin) => !isMerged(origin)))
  return copied ? { origin: copied, isCut: false } : null
}

/** Whether the person has neither deleted the recipe nor removed it from the note. */
export function isStillLinked(
  { rows }: Pick<Context, 'rows'>,
  { note_id: noteId, recipe_id: recipeId }: Origin,
): boolean {
  return (
    rows.find(things, recipeId)?.deleted_at === null &&
    rows.find(thingLinks, pairId(noteId, recipeId))?.deleted_at === null
  )
}

/** Whether the recipe was read from the text of a note that still exists. */
export function isInText({ rows }: Pick<Context, 'rows'>, origin: Origin): boolean {
  const isOfText = sourceOfKey(origin.recipe_key) === OWN_TEXT
  return isOfText && rows.find(notes, origin.note_id)?.deleted_at === null
}

/**
 * Whether a note, deleted or not, no longer contains the recipe that was read from its text. `version` is the one that
 * was pasted elsewhere.
 */
export function isCut(
  { rows, now }: Context,
  { note_id: noteId, recipe_key: key, version_id: versionId }: Origin,
  version: string,
): boolean {
  if (sourceOfKey(key) !== OWN_TEXT) return false
  const note = refreshNote(rows, noteId, now)
  const content = rows.find(recipe_records, versionId)?.content
  if (!note || !content) return false
  const { ingredients, steps, sourceVersion }: RecipeVersion = JSON.parse(content)
  // The lines of the version can differ from the text: a model rewords them, and changes aren't saved at once.
  const hashes = [sourceVersion ?? '', version].map(contentHashOf)
  const found = recipesFoundInText(rows, note).map((recipe) => contentHashOf(versionOf(recipe)))
  if (found.some((hash) => hashes.includes(hash))) return false
  const text = foldName(note.content)
  const lines = [...ingredients, ...steps].map((line) => foldName(line.text))
  const lengthOf = (texts: readonly string[]) => texts.join('').length
  // Compare lengths, because other recipes in the note often need the same ingredients, but have other steps.
  return lengthOf(lines.filter((line) => text.includes(line))) * 2 < lengthOf(lines)
}

/** Contains ingredients with and without their amounts: similar dishes need the same foods, but in other amounts. */
function linesOf({ ingredients, steps }: RecipeVersion): Set<string> {
  const texts = [...ingredients, ...steps].map(({ text }) => text)
  const withAmounts = ingredients.map(({ amount, text }) => `${amount.text} ${text}`)
  return new Set([...texts, ...withAmounts].map(foldName))
}
