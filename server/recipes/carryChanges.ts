import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { foldName } from '@fendles/core/ids/textFolding'
import type { VersionRecord } from '@fendles/core/recipes/reader/loadRecipe'
import {
  type CarryEntry,
  type CarryOver,
  type ChangeTarget,
  type PersonalChange,
  RECIPE_LIMITS,
  type RecipeChange,
  type RecipeVersion,
} from '@fendles/core/recipes/records/recordContents'
import { carriedPersonalChange } from '@fendles/core/recipes/service/carriedChange'
import { type LineTarget, linesOf } from '@fendles/core/recipes/service/recipeLines'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { matchLines, wordsOf } from './reading/sameLines'
import { type Context, writeRecipeRecord } from './recipeRecords'

type Change = { id: string; content: RecipeChange }

type Carrying = {
  from: VersionRecord
  to: VersionRecord
  changes: readonly Change[]
  /** Changes that couldn't be carried over to `from`, and still wait for the person's decision. */
  unanswered: readonly CarryEntry[]
  /** Whether the person wrote the recipe's source themselves, such as a note. */
  isOwn: boolean
}

type Carried = {
  carryOver: { id: string; content: CarryOver }
  /** As applied to the new version, oldest first. */
  changes: PersonalChange[]
}

/**
 * Carries the person's changes over to a newer version of a recipe. Their changes take precedence over new text from a
 * page or file. If they wrote the source themselves, whatever they wrote last wins. Changes to lines that no longer
 * exist wait until the person decides about them.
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
  // Changes made before recipes had versions (`legacy_change`) replaced whole lists, so they can't be matched to single
  // lines. If there are any, nothing is carried over.
  const isFailed = personal.length < changes.length
  const fits = isFailed
    ? []
    : personal.map(({ id, content: saved }) => {
        const content = isOwn ? withNewerSourceValues(saved, versions) : saved
        return { id, content, fit: fitOf(content.target, versions) }
      })
  const carried = fits
    .filter(({ fit }) => fit.outcome === 'carried')
    .map(({ content }) => carriedPersonalChange(addNewLinesToOrder(content, to.content), to))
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
  const linesAfter = linesOf(after, target.type)
  const line = linesAfter.find(({ id }) => id === target.id)
  if (line) return { outcome: isSameValue(line, target.value) ? 'already_there' : 'carried' }
  // The person had deleted the line, and now it is missing from the source too.
  if (target.value === null) return { outcome: 'already_there' }
  const linesBefore = linesOf(before, target.type)
  if (linesBefore.some(({ id }) => id === target.id)) {
    return { outcome: 'not_carried', reason: reasonFor(target, linesBefore, linesAfter) }
  }
  // The person added the line. The source may have added the same one since.
  const words = foldName(wordsOf(target.value))
  const isThere = linesAfter.some(
    (line) => !linesBefore.some(({ id }) => id === line.id) && foldName(wordsOf(line)) === words,
  )
  return { outcome: isThere ? 'already_there' : 'carried' }
}

/** If somebody corrects "200 g flour" to 250 g and later writes "300 g" in the note, the result is 300 g. */
function withNewerSourceValues(
  change: PersonalChange,
  { before, after }: Versions,
): PersonalChange {
  const { target } = change
  if (target.type === 'yield' && before.yield !== after.yield) {
    return { ...change, target: { ...target, value: after.yield } }
  }
  if (!('id' in target) || target.value === null) return change
  const lineIn = (version: RecipeVersion) =>
    linesOf(version, target.type).find(({ id }) => id === target.id)
  const [was, now] = [lineIn(before), lineIn(after)]
  // If the words are the same, the person hasn't edited the line. Our parser only reads it differently now.
  if (!was || !now || wordsOf(was) === wordsOf(now)) return change
  const written = Object.entries(now).filter(
    ([field, value]) => !isSameValue(value, was[field as keyof typeof was]),
  )
  const value = { ...target.value, ...Object.fromEntries(written) }
  return { ...change, target: { ...target, value } as ChangeTarget }
}

function reasonFor(
  { id, type }: LineTarget,
  before: ReturnType<typeof linesOf>,
  after: ReturnType<typeof linesOf>,
): CarryEntry['reason'] {
  const reason = matchLines(before, after).reasons.get(id) ?? 'line_gone'
  return reason === 'step_split' && type !== 'step' ? 'unclear' : reason
}

/** If the person changed the order, inserts each new line after the line that precedes it in the source. */
function addNewLinesToOrder(change: PersonalChange, after: RecipeVersion): PersonalChange {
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
