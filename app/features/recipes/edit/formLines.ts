import { typedAmount, typedSeconds } from '@fendles/app/parts/recipes/typedAmount'
import { isCountedFood } from '@fendles/core/recipes/amounts/countedUnits'
import { onlyDescribes } from '@fendles/core/recipes/amounts/findNameAtEnd'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { linkIngredientsAndTools, readStep } from '@fendles/core/recipes/amounts/stepLine'
import { longestTime } from '@fendles/core/recipes/amounts/stepTimes'
import { amountAlone } from '@fendles/core/recipes/older/olderIngredient'
import type {
  EquipmentLine,
  IngredientLine,
  StepLine,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import { measuresBeside } from '@fendles/core/recipes/shown/preferWrittenMeasure'
import {
  type AnyRow,
  activeRows,
  type EditForm,
  type EquipmentFormRow,
  type IngredientFormRow,
  isEdited,
  type StepFormRow,
} from './editForm'

export function ingredientLineOf(
  row: IngredientFormRow,
  locale: string,
  volumeConvention: VolumeConvention | null = null,
): IngredientLine {
  const { id, base } = row
  const typed = splitTypedIngredient(row)
  const [name, preparation] = [typed.name.trim(), typed.preparation.trim() || null]
  const group = typed.group || null
  const hasNewName = isEdited(row, 'name')
  const keepsAmount = base !== null && !isEdited(row, 'amount')
  const convention = base?.amount.volumeConvention ?? volumeConvention
  const amount = keepsAmount
    ? base.amount
    : readValue(typedAmount(typed.amount, locale, convention))
  if (!base) {
    return { id, text: name, amount, preparation, group, optional: false, evidence: null }
  }
  // The name may also contain the amount, as in "flour (167 g)". If the person changed the amount, remove the old one
  // from the name.
  const keptText = keepsAmount ? base.text : measuresBeside(name).name
  const line = {
    ...base,
    amount: hasNewName ? amountAlone({ text: base.text, amount }) : amount,
    text: hasNewName ? name : keptText,
    preparation: isEdited(row, 'preparation') ? preparation : base.preparation,
    group: isEdited(row, 'group') ? group : base.group,
  }
  const mayBeOtherFood = hasNewName || line.preparation !== base.preparation
  return mayBeOtherFood ? { ...line, conceptId: null } : line
}

/** If somebody typed "300 g flour" into the first field of a new row, moves the name to its own field. */
export function splitTypedIngredient({
  base,
  typed,
}: IngredientFormRow): IngredientFormRow['typed'] {
  const name = base || typed.name.trim() ? null : readAmount(typed.amount.trim())?.rest
  if (!name || !typed.amount.trim().endsWith(name)) return typed
  return { ...typed, amount: typed.amount.trim().slice(0, -name.length).trim(), name }
}

/** Does the same for all ingredients of the form. */
export function splitTypedIngredients(form: EditForm): EditForm {
  const ingredients = form.ingredients.map((row) => ({ ...row, typed: splitTypedIngredient(row) }))
  return { ...form, ingredients }
}

/**
 * Whether somebody typed a whole new ingredient into its first field, such as "300 g flour". "2 large" and "2 Dosen"
 * still need a name.
 */
export function isWholeIngredient({ base, typed }: AnyRow, firstField: string): boolean {
  const read = readAmount(firstField.trim())
  if (!read?.rest || base || !('preparation' in typed) || typed.name.trim()) return false
  const { amount, rest } = read
  const isUnit = amount.unit === null && !rest.includes(' ') && !isCountedFood(rest)
  return !isUnit && !onlyDescribes(rest)
}

export function equipmentLineOf(row: EquipmentFormRow): EquipmentLine {
  const { id, base, typed } = row
  const [text, size] = [typed.name.trim(), typed.size.trim() || null]
  if (!base) return { id, text, origin: 'personal', size, evidence: null }
  const [hasNewName, hasNewSize] = [isEdited(row, 'name'), isEdited(row, 'size')]
  if (!hasNewName && !hasNewSize) return base
  return {
    ...base,
    text: hasNewName ? text : base.text,
    size: hasNewSize ? size : base.size,
    origin: 'personal',
  }
}

type Others = { ingredients: readonly IngredientLine[]; equipment: readonly EquipmentLine[] }

/**
 * Links edited steps to the ingredients and tools that their new text names. Links to renamed
 * ingredients are kept: if "leeks" became "onions", "Fry the leeks" still uses that ingredient.
 */
export function stepLinesOf(
  all: readonly StepFormRow[],
  locale: string,
  others: Others,
): StepLine[] {
  const rows = activeRows(all)
  const steps = rows.map((row) => stepLineOf(row, locale))
  const named = linkIngredientsAndTools({ ...others, steps })
  const namedBefore = linkIngredientsAndTools({
    ...others,
    steps: rows.flatMap(({ base }) => base ?? []),
  })
  const usesIn = (lines: readonly StepLine[], { id }: StepFormRow) =>
    lines.find((line) => line.id === id)?.ingredientUses ?? []
  return steps.map((step, index) => {
    const row = rows[index]
    if (!row || (row.base && !isEdited(row, 'text'))) return step
    const uses = usesIn(named, row)
    const namedIds = new Set([...usesIn(namedBefore, row), ...uses].map((use) => use.ingredientId))
    const unnamed = row.base?.ingredientUses?.filter((use) => !namedIds.has(use.ingredientId))
    const equipmentIds = named[index]?.equipmentIds ?? []
    return { ...step, ingredientUses: [...(unnamed ?? []), ...uses], equipmentIds }
  })
}

function stepLineOf(row: StepFormRow, locale: string): StepLine {
  const { id, base, typed } = row
  const read = readStep(typed.text.trim())
  const duration = () => ({ durationSeconds: readValue(typedSeconds(typed.minutes, locale)) })
  if (!base) {
    const line = { id, ...read, evidence: null }
    return typed.minutes.trim() === '' ? line : { ...line, ...duration() }
  }
  const line = isEdited(row, 'minutes') ? { ...base, ...duration() } : base
  if (!isEdited(row, 'text')) return line
  // If the duration was read from the old text, replace it with the one in the new text.
  const isDurationFromText =
    !isEdited(row, 'minutes') && (base.durationSeconds ?? null) === longestTime(base.text)
  const { durationSeconds } = isDurationFromText ? read : line
  return { ...line, ...read, durationSeconds }
}

function readValue<Value>(typed: { status: 'ok'; value: Value } | { status: 'invalid' }): Value {
  if (typed.status === 'ok') return typed.value
  throw new Error('The amount cannot be read.')
}
