import { newId } from '@fendles/core/ids/recordId'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import type { DraftChange } from '@fendles/core/recipes/reader/drafts'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type ComposedRecipe, composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import type {
  ChangeTarget,
  PersonalChange,
  RecipeChange,
  RecipeLine,
  SavedChange,
} from '@fendles/core/recipes/records/recordContents'
import { withSavedChanges } from '@fendles/core/recipes/records/savedChanges'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { isSameValue } from '@fendles/core/values/isSameValue'
import {
  type AnyRow,
  activeRows,
  type EditForm,
  formFromRecipe,
  isVisibleEquipment,
  SECTIONS,
  type Section,
  withRows,
} from './editForm'
import { changedTexts } from './formChanges'
import { equipmentLineOf, ingredientLineOf, stepLinesOf } from './formLines'

type LineTarget = Extract<ChangeTarget, { id: string }>
type OrderTarget = Extract<ChangeTarget, { ids: string[] }>
type SavedPersonal = SavedChange & { content: PersonalChange }

const TARGETS: Record<Section, { line: LineTarget['type']; order: OrderTarget['type'] }> = {
  ingredients: { line: 'ingredient', order: 'ingredient_order' },
  equipment: { line: 'equipment', order: 'equipment_order' },
  steps: { line: 'step', order: 'step_order' },
}

type Edit = {
  version: SeenVersion
  /** All saved changes, including those that arrived while the form was open. */
  newestChanges: readonly SavedChange[]
  form: EditForm
  locale: string
}

/**
 * Plans the changes that turn the original recipe into what the form contains. If a line matches
 * the original again, its saved change is deleted.
 */
export function planDraftChanges({
  version: { id: sourceRevisionId, original, personalChanges },
  newestChanges,
  form,
  locale,
}: Edit): DraftChange[] {
  const ofVersion = (changes: readonly SavedChange[]) =>
    changes.filter(({ content }) => content.sourceRevisionId === sourceRevisionId)
  const saved = ofVersion(personalChanges)
  const personal = saved.filter((change): change is SavedPersonal => {
    return change.content.kind === 'personal_change'
  })
  const asRead = withSavedChanges(original, [])
  const opened = withSavedChanges(original, saved)
  const newest = withSavedChanges(original, ofVersion(newestChanges))
  const plan: DraftChange[] = []

  const savedFor = (target: Pick<ChangeTarget, 'type'> & { id?: string }) =>
    personal.filter(({ content }) => {
      const changed = content.target
      return changed.type === target.type && (!('id' in changed) || changed.id === target.id)
    })
  function put(target: ChangeTarget): void {
    const existing = savedFor(target).at(-1)
    plan.push({
      id: existing?.id ?? newId(),
      expectedRevision: existing?.revision ?? 0,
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
    if (servings === opened.yield) return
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
      const isSuggested = [...opened.equipment, ...asRead.equipment].some(
        (tool) => tool.id === id && !isVisibleEquipment(tool),
      )
      if (isSuggested) continue
      const [before, now, read] = [opened, newest, asRead].map((recipe) =>
        findLine(recipe, section, id),
      )
      // A line that another device restored after the form was opened isn't in the form. `was` is
      // undefined then, so that the line isn't deleted again.
      const was = before && now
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
    // Lines without an id can't be reordered.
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
    if (isSameValue(orderWith(unordered), newOrder)) drop(savedFor({ type }))
    else if (!isSameValue(orderWith(after), newOrder)) put({ type, ids: newOrder })
  }

  const lines = linesOf(withNewestLines(form, { opened, newest, locale }), locale, opened)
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

/**
 * Applies the edits in the form to the newest lines, so that changes from other devices stay in the fields that weren't
 * edited here. A line that another device deleted only comes back if it was edited here.
 */
function withNewestLines(
  form: EditForm,
  { opened, newest, locale }: { opened: ComposedRecipe; newest: ComposedRecipe; locale: string },
): EditForm {
  const newestForm = formFromRecipe(newest, locale)
  const updated = (section: Section) => (row: AnyRow) => {
    const newestRow = newestForm[section].find(({ id }) => id !== null && id === row.id)
    // Lines that were restored to the original, or come from a draft, are saved as they are in the form.
    const isAsOpened = isSameLine(row.base ?? undefined, findLine(opened, section, row.id))
    if (!isAsOpened) return row
    const edits = changedTexts(row.initial, row.typed)
    if (!newestRow) return Object.keys(edits).length > 0 ? row : []
    return { ...newestRow, typed: { ...newestRow.typed, ...edits } } as AnyRow
  }
  return SECTIONS.reduce(
    (changed, section) => withRows(changed, section, (rows) => rows.flatMap(updated(section))),
    form,
  )
}

function findLine(recipe: ComposedRecipe, section: Section, id: string | null) {
  return recipe[section].find((line) => line.id === id)
}

/** Ingredients and tools that the person deleted are also removed from the steps. */
function linesOf(form: EditForm, locale: string, opened: ComposedRecipe) {
  const ingredients = byId(form.ingredients, (row) =>
    ingredientLineOf(row, locale, form.volumeConvention),
  )
  const equipment = byId(form.equipment, equipmentLineOf)
  const isGone = (lines: ReadonlyMap<string, RecipeLine>, was: readonly RecipeLine[], id: string) =>
    !lines.has(id) && was.some((line) => line.id === id)
  const tools = opened.equipment.filter(isVisibleEquipment)
  const suggested = opened.equipment.filter((tool) => !isVisibleEquipment(tool))
  const others = {
    ingredients: [...ingredients.values()],
    equipment: [...equipment.values(), ...suggested],
  }
  const steps = stepLinesOf(form.steps, locale, others).flatMap((step) => {
    const ingredientUses =
      step.ingredientUses?.filter(
        (use) => !isGone(ingredients, opened.ingredients, use.ingredientId),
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
  return first && second ? isSameValue(first, second) : first === second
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
