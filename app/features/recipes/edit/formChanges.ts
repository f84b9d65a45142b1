import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { type AnyRow, blankRow, type EditForm, SECTIONS, type Section, withRows } from './editForm'

const textsSchema = z.record(z.string(), z.string())
const sectionSchema = z.object({
  /** The rows in order, with the edited fields. */
  rows: z.array(
    z.object({
      key: z.string(),
      isNew: z.boolean(),
      typed: textsSchema,
      /** All fields of an edited row, in case the recipe has lost its line by the time the form opens again. */
      texts: textsSchema.optional(),
    }),
  ),
  removed: z.array(z.string()),
})
const formChangesSchema = z.object({
  title: z.string().optional(),
  servings: z.number().nullable().optional(),
  ingredients: sectionSchema,
  equipment: sectionSchema,
  steps: sectionSchema,
})

type FormChanges = z.infer<typeof formChangesSchema>

export function serializeFormChanges(initialForm: EditForm, form: EditForm): string {
  const typed: FormChanges = {
    title: form.title === initialForm.title ? undefined : form.title,
    servings: form.servings === initialForm.servings ? undefined : form.servings,
    ingredients: sectionChanges(initialForm.ingredients, form.ingredients),
    equipment: sectionChanges(initialForm.equipment, form.equipment),
    steps: sectionChanges(initialForm.steps, form.steps),
  }
  return JSON.stringify(typed)
}

/** Fields that weren't edited keep the recipe's current values. */
export function applyFormChanges(initialForm: EditForm, stored: string | null): EditForm {
  const typed = formChangesSchema.safeParse(parsedJson(stored)).data
  if (!typed) return initialForm
  const { title = initialForm.title, servings = initialForm.servings } = typed
  return SECTIONS.reduce(
    (form, section) =>
      withRows(form, section, (rows) => applySectionChanges(rows, { section, ...typed[section] })),
    { ...initialForm, title, servings },
  )
}

function sectionChanges(
  initialRows: readonly AnyRow[],
  rows: readonly AnyRow[],
): FormChanges[Section] {
  const keys = new Set(rows.map(({ key }) => key))
  return {
    rows: rows.map(({ key, typed }) => {
      const row = initialRows.find((one) => one.key === key)
      const changed = changedTexts(row?.typed ?? {}, typed)
      const isEdited = row !== undefined && Object.keys(changed).length > 0
      return { key, isNew: !row, typed: changed, ...(isEdited && { texts: typed }) }
    }),
    removed: initialRows.flatMap(({ key }) => (keys.has(key) ? [] : key)),
  }
}

export function changedTexts(
  before: Partial<Record<string, string>>,
  typed: AnyRow['typed'],
): Record<string, string> {
  return Object.fromEntries(Object.entries(typed).filter(([field, text]) => before[field] !== text))
}

function applySectionChanges(
  initialRows: readonly AnyRow[],
  { section, rows, removed }: FormChanges[Section] & { section: Section },
): AnyRow[] {
  const storedKeys = new Set([...removed, ...rows.map(({ key }) => key)])
  const typedOver = rows.flatMap(({ key, isNew, typed, texts }) => {
    const row = initialRows.find((one) => one.key === key)
    if (row) return withTexts(row, typed)
    return isNew || texts ? withTexts(blankRow(section, key), texts ?? typed) : []
  })
  return [...typedOver, ...initialRows.filter(({ key }) => !storedKeys.has(key))]
}

const withTexts = (row: AnyRow, texts: Record<string, string>) =>
  ({ ...row, typed: { ...row.typed, ...texts } }) as AnyRow
