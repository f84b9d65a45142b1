import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import { conventionOf } from '@fendles/core/recipes/amounts/amountUnits'
import { readIngredient } from '@fendles/core/recipes/amounts/readIngredient'
import type { VersionRecord } from '@fendles/core/recipes/reader/loadRecipe'
import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import {
  type CarryEntry,
  type CarryOver,
  type ChangeTarget,
  type PersonalChange,
  RECIPE_LIMITS,
  type RecipeChange,
  type RecipeLine,
  type RecipeVersion,
  type VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import { carriedPersonalChange } from '@fendles/core/recipes/service/carriedChange'
import { type LineTarget, linesOf } from '@fendles/core/recipes/service/recipeLines'
import { matchLines } from './reading/sameLines'
import { type Context, writeRecipeRecord } from './recipeRecords'

type Change = { id: string; content: RecipeChange }

type Carrying = {
  from: VersionRecord
  to: VersionRecord
  changes: readonly Change[]
  /** Changes that didn't fit onto `from` already, and that the person has said nothing about. */
  unanswered: readonly CarryEntry[]
  /** The source is what the person wrote, so its news are wishes of theirs, too. */
  isOwn: boolean
}

type Carried = {
  carryOver: { id: string; content: CarryOver }
  /** On the new version, the oldest first. */
  changes: PersonalChange[]
}

/**
 * Brings what the person changed in a version onto a newer one. What they wrote wins over what a page says
 * by now, and in their own words whatever they wrote last; what lies on a line that is gone waits for them to say what becomes of it.
 */
export function carryChanges(
  context: Context,
  recipeId: ThingId,
  { from, to, changes, unanswered, isOwn }: Carrying,
): Carried | null {
  if (changes.length === 0 && unanswered.length === 0) return null
  const personal = changes.flatMap(({ id, content }) =>
    content.kind === 'personal_change' ? [{ id, content }] : [],
  )
  const versions = { before: from.content, after: to.content }
  // Whole lists that were written over an older recipe say of no line where it belongs.
  const isFailed = personal.length < changes.length
  const fits = isFailed
    ? []
    : personal.map(({ id, content: saved }) => {
        const content = isOwn ? withNewestWish(saved, versions) : saved
        return { id, content, fit: fitOf(content.target, versions) }
      })
  const carried = fits
    .filter(({ fit }) => fit.outcome === 'carried')
    .map(({ content }) => carriedPersonalChange(withTarget(content, to.content), to))
  for (const content of carried) writeRecipeRecord(context, recipeId, { id: newId(), content })

  const content: CarryOver = {
    kind: 'carry_over',
    fromVersionId: from.id,
    toVersionId: to.id,
    status: isFailed ? 'failed' : 'done',
    seenAt: null,
    entries: [
      ...unanswered,
      ...fits.map(({ id, fit }) => ({ changeId: id, ...fit, answer: null })),
    ].slice(0, RECIPE_LIMITS.lines),
  }
  const carryOver = { id: newId(), content }
  writeRecipeRecord(context, recipeId, carryOver)
  return { carryOver, changes: carried }
}

type Versions = { before: RecipeVersion; after: RecipeVersion }
type Fit = Pick<CarryEntry, 'outcome' | 'reason'>

function fitOf(target: ChangeTarget, { before, after }: Versions): Fit {
  if (!('id' in target)) return { outcome: 'carried' }
  const now = linesOf(after, target.type)
  const line = now.find(({ id }) => id === target.id)
  if (line) return { outcome: recipeValuesEqual(line, target.value) ? 'already_there' : 'carried' }
  // They had taken it out, and now the source has too.
  if (target.value === null) return { outcome: 'already_there' }
  const known = linesOf(before, target.type)
  if (known.some(({ id }) => id === target.id)) {
    return { outcome: 'not_carried', reason: reasonFor(target, known, now) }
  }
  const { text } = target.value
  const isThere = now.some((line) => foldName(line.text) === foldName(text))
  return { outcome: isThere ? 'already_there' : 'carried' }
}

/** Corrected "200 g flour" to 250 g, and later written "300 g" in the note: the second counts. */
function withNewestWish(change: PersonalChange, { before, after }: Versions): PersonalChange {
  const { target } = change
  if (target.type === 'yield' && before.yield !== after.yield) {
    return { ...change, target: { ...target, value: after.yield } }
  }
  if (!('id' in target) || target.value === null) return change
  const lineIn = (version: RecipeVersion) =>
    linesOf(version, target.type).find(({ id }) => id === target.id)
  const [was, now] = [lineIn(before), lineIn(after)]
  if (!was || !now) return change
  // What is only read better than before is nobody's newer wish.
  const readings = [was, readToday(was, conventionOf(after.ingredients))]
  const written = Object.entries(now).filter(([field, value]) =>
    readings.every((line) => !recipeValuesEqual(value, line[field as keyof typeof line])),
  )
  const value = { ...target.value, ...Object.fromEntries(written) }
  return { ...change, target: { ...target, value } as ChangeTarget }
}

function readToday(line: RecipeLine, cups: VolumeConvention | null): RecipeLine {
  if (!('amount' in line)) return line
  const words = [`${line.amount.text} ${line.text}`.trim(), line.preparation].filter(Boolean)
  return { ...line, ...readIngredient({ ...line, text: words.join(', ') }, cups ?? 'metric') }
}

function reasonFor(
  { id, type }: LineTarget,
  before: ReturnType<typeof linesOf>,
  after: ReturnType<typeof linesOf>,
): CarryEntry['reason'] {
  const reason = matchLines(before, after).reasons.get(id) ?? 'line_gone'
  return reason === 'step_split' && type !== 'step' ? 'unclear' : reason
}

/** In an order that the person chose, what is new stands behind the line that it follows in the source. */
function withTarget(change: PersonalChange, after: RecipeVersion): PersonalChange {
  const { target } = change
  if (!('ids' in target)) return change
  const type =
    target.type === 'step_order'
      ? 'step'
      : target.type === 'equipment_order'
        ? 'equipment'
        : 'ingredient'
  const ids = [...target.ids]
  let previous: string | null = null
  for (const { id } of linesOf(after, type)) {
    if (id && !ids.includes(id)) ids.splice(previous ? ids.indexOf(previous) + 1 : 0, 0, id)
    previous = id
  }
  return { ...change, target: { ...target, ids } }
}
