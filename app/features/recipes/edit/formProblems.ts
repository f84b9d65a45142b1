import { typedAmount, typedSeconds } from '@fendles/app/parts/recipes/typedAmount'
import {
  type AnyRow,
  activeRows,
  type EditForm,
  type IngredientFormRow,
  isEdited,
  SECTIONS,
  type Section,
} from './editForm'
import { splitTypedIngredient } from './formLines'

export type FormProblem = {
  section: 'title' | Section
  /** Null for the title. */
  key: string | null
  field: string
  message: string
}

const NAME_FIELDS: Record<Section, string> = {
  ingredients: 'name',
  equipment: 'name',
  steps: 'text',
}

const MISSING: Record<Section, string> = {
  ingredients: 'Enter the ingredient’s name.',
  equipment: 'Enter the tool’s name.',
  steps: 'Describe the step.',
}

/** In rows that were already in the recipe, only fields that the person edited are checked. */
export function validateForm(form: EditForm, locale: string): FormProblem[] {
  const title = { section: 'title', key: null, field: 'title', message: 'Give it a name.' } as const
  return [
    ...(form.title.trim() === '' ? [title] : []),
    ...SECTIONS.flatMap((section) =>
      activeRows<AnyRow>(form[section]).flatMap((row) => rowProblems(row, section, locale)),
    ),
  ]
}

function rowProblems(row: AnyRow, section: Section, locale: string): FormProblem[] {
  const typed: Partial<Record<string, string>> =
    'preparation' in row.typed ? splitTypedIngredient(row as IngredientFormRow) : row.typed
  const changed = (field: string) => row.base === null || isEdited<AnyRow>(row, field as never)
  const problems: FormProblem[] = []
  const report = (field: string, message: string) =>
    problems.push({ section, key: row.key, field, message })

  const name = NAME_FIELDS[section]
  if (changed(name) && !typed[name]?.trim()) report(name, MISSING[section])
  const { amount, minutes } = typed
  if (amount && changed('amount') && typedAmount(amount, locale).status === 'invalid') {
    report('amount', 'This amount can’t be read.')
  }
  if (minutes && changed('minutes') && typedSeconds(minutes, locale).status === 'invalid') {
    report('minutes', 'Enter the minutes as a number.')
  }
  return problems
}
