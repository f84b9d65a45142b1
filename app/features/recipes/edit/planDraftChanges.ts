import { newId } from '@fendles/core/ids/recordId'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import type { DraftChange } from '@fendles/core/recipes/reader/drafts'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type ComposedRecipe, composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import type {
  ChangeTarget,
  PersonalChange,
  RecipeChange,
  RecipeLine,
  SavedChange,
} from '@fendles/core/recipes/records/recordContents'
import { compareTexts } from '@fendles/core/values/compareTexts'
import {
  type AnyRow,
  activeRows,
  type EditForm,
  isVisibleEquipment,
  type Section,
} from './editForm'
import { equipmentLineOf, ingredientLineOf } from './formLines'
import { formSteps } from './formSteps'

type LineTarget = Extract<ChangeTarget, { id: string }>
type OrderTarget = Extract<ChangeTarget, { ids: string[] }>
type SavedPersonal = SavedChange & { content: PersonalChange }

const TARGETS: Record<Section, { line: LineTarget['type']; order: OrderTarget['type'] }> = {
  ingredients: { line: 'ingredient', order: 'ingredient_order' },
  equipment: { line: 'equipment', order: 'equipment_order' },
  steps: { line: 'step', order: 'step_order' },
}

/**
 * Plans the changes that turn the version into what the form contains. Lines that match the source need no change, so
 * restoring a line deletes its change.
 */
export function planDraftChanges(
  { id: sourceRevisionId, original, personalChanges }: SeenVersion,
  form: EditForm,
  locale: string,
): DraftChange[] {
  const saved = personalChanges.filter(
    ({ content }) => content.sourceRevisionId === sourceRevisionId,
  )
  const personal = saved.filter((change): change is SavedPersonal => {
    return change.content.kind === 'personal_change'
  })
  const asRead = composeRecipe(original, [])
  const current = composeRecipe(
    original,
    saved.map(({ content }) => content),
  )
  const plan: DraftChange[] = []

  const savedFor = (target: Pick<ChangeTarget, 'type'> & { id?: string }) =>
    personal.filter(({ content }) => {
      const changed = content.target
      return changed.type === target.type && (!('id' in changed) || changed.id === target.id)
    })
  function put(target: ChangeTarget): void {
    const newest = savedFor(target).at(-1)
    plan.push({
      id: newest?.id ?? newId(),
      expectedRevision: newest?.revision ?? 0,
      op: 'upsert',
      content: { kind: 'personal_change', sourceRevisionId, target },
    })
  }
  function drop(changes: readonly SavedPersonal[]): void {
    for (const { id, revision: expectedRevision, content } of changes) {
      plan.push({ id, expectedRevision, op: 'delete', content })
    }
  }

  function planYield(): void {
    const { servings } = form
    if (servings === current.yield) return
    const changes = savedFor({ type: 'yield' })
    if (servings === asRead.yield && changes.length > 0) drop(changes)
    else put({ type: 'yield', value: servings })
  }

  function planLines(section: Section, lines: ReadonlyMap<string, RecipeLine>): void {
    const { line: type } = TARGETS[section]
    const ids = new Set([
      ...asRead[section].flatMap(({ id }) => id ?? []),
      ...personal.flatMap(({ content: { target } }) =>
        target.type === type && 'id' in target ? target.id : [],
      ),
      ...lines.keys(),
    ])
    for (const id of ids) {
      const isSuggested = [...current.equipment, ...asRead.equipment].some(
        (tool) => tool.id === id && !isVisibleEquipment(tool),
      )
      if (isSuggested) continue
      const find = (recipe: ComposedRecipe) => recipe[section].find((line) => line.id === id)
      const [was, read] = [find(current), find(asRead)]
      const wanted = restoreReadDetails(lines.get(id), read, locale)
      const changes = savedFor({ type, id })
      if (isSameLine(wanted, was)) continue
      if (isSameLine(wanted, read) && changes.length > 0) drop(changes)
      else put({ type, id, value: wanted ?? null } as LineTarget)
    }
  }

  function planOrder(section: Section): void {
    const rows = activeRows<AnyRow>(form[section])
    const newOrder = rows.flatMap(({ id }) => id ?? [])
    if (newOrder.length < rows.length) return
    const { order: type } = TARGETS[section]
    const after = contentsAfter(saved, plan)
    const orderWith = (changes: readonly RecipeChange[]) =>
      composeRecipe(original, changes)[section].flatMap(({ id }) =>
        id !== null && newOrder.includes(id) ? id : [],
      )
    const unordered = after.filter(
      (change) => change.kind !== 'personal_change' || change.target.type !== type,
    )
    if (recipeValuesEqual(orderWith(unordered), newOrder)) drop(savedFor({ type }))
    else if (!recipeValuesEqual(orderWith(after), newOrder)) put({ type, ids: newOrder })
  }

  const lines = linesOf(form, locale, current)
  planYield()
  planLines('ingredients', lines.ingredients)
  planLines('equipment', lines.equipment)
  planLines('steps', lines.steps)
  planOrder('ingredients')
  planOrder('equipment')
  planOrder('steps')
  return plan
}

/** The version that the form was created from, with its saved changes. */
export type SeenVersion = Pick<ReadyRecipe, 'id' | 'original' | 'personalChanges'>

/** Ingredients and tools that the person deleted are also removed from the steps. */
function linesOf(form: EditForm, locale: string, current: ComposedRecipe) {
  const ingredients = byId(form.ingredients, (row) =>
    ingredientLineOf(row, locale, form.volumeConvention),
  )
  const equipment = byId(form.equipment, equipmentLineOf)
  const isGone = (lines: ReadonlyMap<string, RecipeLine>, was: readonly RecipeLine[], id: string) =>
    !lines.has(id) && was.some((line) => line.id === id)
  const tools = current.equipment.filter(isVisibleEquipment)
  const suggested = current.equipment.filter((tool) => !isVisibleEquipment(tool))
  const others = {
    ingredients: [...ingredients.values()],
    equipment: [...equipment.values(), ...suggested],
  }
  const steps = formSteps(form.steps, locale, others).flatMap((step) => {
    const ingredientUses =
      step.ingredientUses?.filter(
        (use) => !isGone(ingredients, current.ingredients, use.ingredientId),
      ) ?? null
    const equipmentIds = step.equipmentIds.filter((id) => !isGone(equipment, tools, id))
    return step.id === null ? [] : [[step.id, { ...step, ingredientUses, equipmentIds }] as const]
  })
  return { ingredients, equipment, steps: new Map(steps) }
}

/** Ignores the amounts that a step uses, because they are derived from the ingredients. */
function isSameLine(one: RecipeLine | undefined, other: RecipeLine | undefined): boolean {
  const [first, second] = [one, other].map((line) =>
    line && 'ingredientUses' in line
      ? { ...line, ingredientUses: line.ingredientUses?.map(({ ingredientId }) => ingredientId) }
      : line,
  )
  return first && second ? recipeValuesEqual(first, second) : first === second
}

/** If a line has its original text again, restores the other details that were read from that text. */
function restoreReadDetails(
  line: RecipeLine | undefined,
  read: RecipeLine | undefined,
  locale: string,
): RecipeLine | undefined {
  if (!line || !read || line.text !== read.text) return line
  if ('equipmentIds' in read) return { ...line, measures: read.measures, video: read.video }
  if (!('amount' in line && 'amount' in read) || line.preparation !== read.preparation) return line
  const [typedAmount, readAmount] = [line, read].map(({ amount }) =>
    formatRecipeAmount(amount, locale, { exactFractions: true }),
  )
  const { amount, conceptId } = read
  return { ...line, conceptId, ...(typedAmount === readAmount && { amount }) }
}

function byId<Row extends AnyRow, Line extends RecipeLine>(
  rows: readonly Row[],
  lineOf: (row: Row) => Line,
): Map<string, Line> {
  return new Map(
    activeRows(rows).flatMap((row) => (row.id === null ? [] : [[row.id, lineOf(row)] as const])),
  )
}

/** All changes in the order in which they will apply once the plan is saved: planned ones last, sorted by id. */
function contentsAfter(saved: readonly SavedChange[], plan: readonly DraftChange[]) {
  const planned = new Set(plan.map(({ id }) => id))
  const last = plan
    .filter(({ op }) => op === 'upsert')
    .toSorted((one, other) => compareTexts(one.id, other.id))
  return [...saved.filter(({ id }) => !planned.has(id)), ...last].map(({ content }) => content)
}
