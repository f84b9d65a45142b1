import { typedAmount, typedSeconds } from '@fendles/app/parts/recipes/typedAmount'
import { readAmount } from '@fendles/core/recipes/amounts/readAmount'
import { longestTime } from '@fendles/core/recipes/amounts/stepTimes'
import { amountAlone } from '@fendles/core/recipes/older/olderIngredient'
import type {
  EquipmentLine,
  IngredientLine,
  StepLine,
  VolumeConvention,
} from '@fendles/core/recipes/records/recordContents'
import { type EquipmentRow, type IngredientRow, isEdited, type StepRow } from './editForm'

// The lines that the rows of a form stand for.

export function ingredientLineOf(
  row: IngredientRow,
  locale: string,
  volumeConvention: VolumeConvention | null = null,
): IngredientLine {
  const { id, base } = row
  const typed = apart(row)
  const [name, preparation] = [typed.name.trim(), typed.preparation.trim() || null]
  const group = typed.group || null
  const hasNewName = isEdited(row, 'name')
  const keepsAmount = base !== null && !isEdited(row, 'amount')
  const cups = base?.amount.volumeConvention ?? volumeConvention
  const amount = keepsAmount ? base.amount : readValue(typedAmount(typed.amount, locale, cups))
  if (!base) {
    return { id, text: name, amount, preparation, group, optional: false, evidence: null }
  }
  const line = {
    ...base,
    amount: hasNewName ? amountAlone({ text: base.text, amount }) : amount,
    // The words of the line may still hold its former amount.
    text: hasNewName || !keepsAmount ? name : base.text,
    preparation: isEdited(row, 'preparation') ? preparation : base.preparation,
    group: isEdited(row, 'group') ? group : base.group,
  }
  const isOtherFood = hasNewName || line.preparation !== base.preparation
  return isOtherFood ? { ...line, conceptId: null } : line
}

/** What was typed into a new row. Many write "300 g flour" into its first field. */
export function apart({ base, typed }: IngredientRow): IngredientRow['typed'] {
  const name = base || typed.name.trim() ? null : readAmount(typed.amount.trim())?.rest
  if (!name || !typed.amount.trim().endsWith(name)) return typed
  return { ...typed, amount: typed.amount.trim().slice(0, -name.length), name }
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
    const said = typed.minutes.trim() === '' ? { durationSeconds: longestTime(text) } : duration()
    return { id, text, ...said, ...nothingElse }
  }
  const line = isEdited(row, 'minutes') ? { ...base, ...duration() } : base
  if (!isEdited(row, 'text')) return line
  // Its measures and its video belong to the former words, and mostly its time too.
  const { measures: _, ...others } = line
  const hasSaidTime = line === base && (base.durationSeconds ?? null) === longestTime(base.text)
  const durationSeconds = hasSaidTime ? longestTime(text) : line.durationSeconds
  return { ...others, text, durationSeconds, video: null }
}

function readValue<Value>(typed: { status: 'ok'; value: Value } | { status: 'invalid' }): Value {
  if (typed.status === 'ok') return typed.value
  throw new Error('The amount cannot be read.')
}
