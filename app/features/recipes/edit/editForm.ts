import { newId } from '@fendles/core/ids/recordId'
import { conventionOf } from '@fendles/core/recipes/amounts/amountUnits'
import { formatRecipeAmount } from '@fendles/core/recipes/amounts/formatRecipeAmount'
import { localeNumber } from '@fendles/core/recipes/amounts/localeNumber'
import { recipeIngredientPresentation } from '@fendles/core/recipes/amounts/recipeIngredientPresentation'
import { amountAlone } from '@fendles/core/recipes/older/olderIngredient'
import type { RecipeDraft } from '@fendles/core/recipes/reader/drafts'
import type { ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { type ComposedRecipe, composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import type {
  EquipmentLine,
  IngredientLine,
  RecipeLine,
  RecipeVersion,
  StepLine,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'

export type EditForm = {
  title: string
  /** Null if unknown. */
  servings: number | null
  /** Which country's cups and spoons are meant in amounts that the person types. */
  volumeConvention: VolumeConvention | null
  ingredients: IngredientFormRow[]
  equipment: EquipmentFormRow[]
  steps: StepFormRow[]
}

export type IngredientFormRow = FormRow<IngredientLine, 'amount' | 'name' | 'preparation' | 'group'>
export type EquipmentFormRow = FormRow<EquipmentLine, 'name' | 'size'>
export type StepFormRow = FormRow<StepLine, 'text' | 'minutes'>
export type AnyRow = IngredientFormRow | EquipmentFormRow | StepFormRow

/**
 * The form may show rounded values, so fields that the person didn't edit are saved with their exact value from `base`.
 */
type FormRow<Line extends RecipeLine, Field extends string> = {
  key: string
  /** Null for lines that can't be changed. */
  id: string | null
  /** Null if the person added the row. */
  base: Line | null
  initial: Record<Field, string>
  typed: Record<Field, string>
}

export type ChangeForm = (change: (form: EditForm) => EditForm) => void

export const SECTIONS = ['ingredients', 'equipment', 'steps'] as const
export type Section = (typeof SECTIONS)[number]

export function formFromRecipe(recipe: ComposedRecipe, locale: string): EditForm {
  return {
    title: recipe.title,
    servings: recipe.yield,
    volumeConvention: conventionOf(recipe.ingredients),
    ingredients: recipe.ingredients.map((line, index) =>
      rowOf(line, ingredientTexts(line, locale), index),
    ),
    equipment: recipe.equipment
      .filter(isVisibleEquipment)
      .map((line, index) => rowOf(line, { name: line.text, size: line.size ?? '' }, index)),
    steps: recipe.steps.map((line, index) =>
      rowOf(line, { text: line.text, minutes: minutesText(line, locale) }, index),
    ),
  }
}

/** The version with the person's changes, including those that couldn't be saved yet. */
export function recipeForEdit(
  { id, original, personalChanges }: ReadyRecipe,
  draft: RecipeDraft | null,
): ComposedRecipe {
  const edits = draft?.sourceRevisionId === id ? draft.changes : []
  const replaced = new Set(edits.map((change) => change.id))
  return composeRecipe(original, [
    ...personalChanges
      .filter(({ content, ...saved }) => content.sourceRevisionId === id && !replaced.has(saved.id))
      .map(({ content }) => content),
    ...edits.filter(({ op }) => op === 'upsert').map(({ content }) => content),
  ])
}

export function restoreOriginal(
  { title }: EditForm,
  original: RecipeVersion,
  locale: string,
): EditForm {
  return { ...formFromRecipe(composeRecipe(original, []), locale), title }
}

const BLANK = {
  ingredients: { amount: '', name: '', preparation: '', group: '' },
  equipment: { name: '', size: '' },
  steps: { text: '', minutes: '' },
}

export function addRow(form: EditForm, section: Section): EditForm {
  return withRows(form, section, (rows) => {
    const added = blankRow(section, newId())
    return [...rows, withGroupOf(added, rows.at(-1))]
  })
}

export function blankRow(section: Section, id: string): AnyRow {
  const texts = BLANK[section]
  return { key: id, id, base: null, initial: texts, typed: texts } as AnyRow
}

export function removeRow(form: EditForm, section: Section, key: string): EditForm {
  return withRows(form, section, (rows) => rows.filter((row) => row.key !== key))
}

export function typeInRow(
  form: EditForm,
  section: Section,
  change: { key: string; field: string; text: string },
): EditForm {
  const { key, field, text } = change
  return withRows(form, section, (rows) =>
    rows.map((row) => (row.key === key ? withText(row, field, text) : row)),
  )
}

function withText<Row extends AnyRow>(row: Row, field: string, text: string): Row {
  return { ...row, typed: { ...row.typed, [field]: text } }
}

export function canReorder(rows: readonly AnyRow[]): boolean {
  return rows.length > 1 && rows.every(({ id }) => id !== null)
}

/** An ingredient that is moved below another heading then belongs to that heading. */
export function moveRow(form: EditForm, section: Section, key: string, to: number): EditForm {
  return withRows(form, section, (rows) => {
    const from = rows.findIndex((row) => row.key === key)
    const moved = rows[from]
    if (!moved || !canReorder(rows)) return rows
    const others = rows.toSpliced(from, 1)
    const index = Math.max(0, to)
    const [above, below] = [index === 0 ? undefined : others.at(index - 1), others[index]]
    const isBesideItsGroup = [above, below].some(
      (row) => row && ingredientGroupOf(row) === ingredientGroupOf(moved),
    )
    return others.toSpliced(index, 0, isBesideItsGroup ? moved : withGroupOf(moved, above ?? below))
  })
}

/** The heading that an ingredient is listed under, such as "For the crust". Other rows have none. */
export function ingredientGroupOf({ typed }: AnyRow): string {
  return 'group' in typed ? typed.group : ''
}

function withGroupOf(row: AnyRow, neighbour: AnyRow | undefined): AnyRow {
  return 'group' in row.typed && neighbour
    ? withText(row, 'group', ingredientGroupOf(neighbour))
    : row
}

export function moveRowByOne(
  form: EditForm,
  section: Section,
  key: string,
  step: 1 | -1,
): EditForm {
  const from = form[section].findIndex((row) => row.key === key)
  return moveRow(form, section, key, from + step)
}

/** Leaves out rows that the person added but didn't fill in. */
export function activeRows<Row extends AnyRow>(rows: readonly Row[]): Row[] {
  return rows.filter(
    ({ base, typed }) =>
      base ||
      Object.entries(typed).some(([field, text]) => field !== 'group' && text.trim() !== ''),
  )
}

export function isEdited<Row extends AnyRow>(
  row: Row,
  field: keyof Row['typed'] & string,
): boolean {
  const { initial, typed }: Record<'initial' | 'typed', Partial<Record<string, string>>> = row
  return initial[field] !== typed[field]
}

export function isChanged(initialForm: EditForm, form: EditForm): boolean {
  return initialForm.title !== form.title || contentSnapshot(initialForm) !== contentSnapshot(form)
}

function contentSnapshot({ servings, ...form }: EditForm): string {
  const rows = SECTIONS.map((section) =>
    activeRows<AnyRow>(form[section]).map(({ key, id, typed }) => [id ?? key, typed]),
  )
  return JSON.stringify([servings, rows])
}

/** Suggested equipment isn't shown in the form. */
export function isVisibleEquipment({ origin }: EquipmentLine): boolean {
  return origin !== 'suggested'
}

export function withRows(
  form: EditForm,
  section: Section,
  change: (rows: readonly AnyRow[]) => readonly AnyRow[],
): EditForm {
  return { ...form, [section]: change(form[section]) }
}

function rowOf<Line extends RecipeLine, Field extends string>(
  line: Line,
  texts: Record<Field, string>,
  index: number,
): FormRow<Line, Field> {
  const key = line.id ?? `older-${index}`
  return { key, id: line.id, base: line, initial: texts, typed: texts }
}

function ingredientTexts(line: IngredientLine, locale: string) {
  const { text, preparation, group } = line
  const amount = amountAlone(line)
  const formatted = formatRecipeAmount(amount, locale, { exactFractions: true })
  return {
    amount: formatted,
    name: recipeIngredientPresentation({ text, amount, formatted }).name,
    preparation: preparation ?? '',
    group: group ?? '',
  }
}

function minutesText({ durationSeconds }: StepLine, locale: string): string {
  if (durationSeconds === null || durationSeconds === undefined) return ''
  return localeNumber(durationSeconds / 60, locale, {
    maximumFractionDigits: 2,
    useGrouping: false,
  })
}
