import { typedAmount, typedSeconds } from '@fendles/app/parts/recipes/typedAmount'
import type {
  EquipmentLine,
  IngredientLine,
  StepLine,
} from '@fendles/core/recipes/records/recordContents'
import { type EquipmentRow, type IngredientRow, isEdited, type StepRow } from './editForm'

// The lines that the rows of a form stand for.

export function ingredientLineOf(row: IngredientRow, locale: string): IngredientLine {
  const { id, base, typed } = row
  const [name, preparation] = [typed.name.trim(), typed.preparation.trim() || null]
  const keepsAmount = base !== null && !isEdited(row, 'amount')
  const amount = keepsAmount ? base.amount : readValue(typedAmount(typed.amount, locale))
  if (!base) {
    return { id, text: name, amount, preparation, group: null, optional: false, evidence: null }
  }
  const hasNewName = isEdited(row, 'name')
  const line = {
    ...base,
    amount,
    // The words of the line may still hold its former amount.
    text: hasNewName || !keepsAmount ? name : base.text,
    preparation: isEdited(row, 'preparation') ? preparation : base.preparation,
  }
  const isOtherFood = hasNewName || line.preparation !== base.preparation
  return isOtherFood ? { ...line, conceptId: null } : line
}

export function equipmentLineOf(row: EquipmentRow): EquipmentLine {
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

export function stepLineOf(row: StepRow, locale: string): StepLine {
  const { id, base, typed } = row
  const text = typed.text.trim()
  const duration = () => ({ durationSeconds: readValue(typedSeconds(typed.minutes, locale)) })
  if (!base) {
    const nothingElse = { evidence: null, ingredientUses: null, equipmentIds: [], video: null }
    return { id, text, ...duration(), ...nothingElse }
  }
  const line = isEdited(row, 'minutes') ? { ...base, ...duration() } : base
  if (!isEdited(row, 'text')) return line
  // Its measures and its video belong to the former words.
  const { measures: _, ...others } = line
  return { ...others, text, video: null }
}

function readValue<Value>(typed: { status: 'ok'; value: Value } | { status: 'invalid' }): Value {
  if (typed.status === 'ok') return typed.value
  throw new Error('The amount cannot be read.')
}
