import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { type AnyRow, blankRow, type EditForm, SECTIONS, type Section, withRows } from './editForm'

const sectionSchema = z.object({
  /** The rows in order, with the edited fields. */
  rows: z.array(
    z.object({ key: z.string(), isNew: z.boolean(), typed: z.record(z.string(), z.string()) }),
  ),
  removed: z.array(z.string()),
})
const typedEditSchema = z.object({
  title: z.string().optional(),
  servings: z.number().nullable().optional(),
  ingredients: sectionSchema,
  equipment: sectionSchema,
  steps: sectionSchema,
})

type TypedEdit = z.infer<typeof typedEditSchema>

/** Serializes what the person has changed since the form was opened. */
export function serializeTypedEdit(began: EditForm, form: EditForm): string {
  const typed: TypedEdit = {
    title: form.title === began.title ? undefined : form.title,
    servings: form.servings === began.servings ? undefined : form.servings,
    ingredients: typedRows(began.ingredients, form.ingredients),
    equipment: typedRows(began.equipment, form.equipment),
    steps: typedRows(began.steps, form.steps),
  }
  return JSON.stringify(typed)
}

/** Applies the stored edits to a new form. Everything else has the recipe's current values. */
export function applyTypedEdit(began: EditForm, stored: string | null): EditForm {
  const typed = typedEditSchema.safeParse(parsedJson(stored)).data
  if (!typed) return began
  const { title = began.title, servings = began.servings } = typed
  return SECTIONS.reduce(
    (form, section) =>
      withRows(form, section, (rows) => rowsWith(rows, { section, ...typed[section] })),
    { ...began, title, servings },
  )
}

function typedRows(began: readonly AnyRow[], rows: readonly AnyRow[]): TypedEdit[Section] {
  const keys = new Set(rows.map(({ key }) => key))
  return {
    rows: rows.map(({ key, typed }) => {
      const row = began.find((one) => one.key === key)
      const before: Partial<Record<string, string>> = row?.typed ?? {}
      const changed = Object.entries(typed).filter(([field, text]) => before[field] !== text)
      return { key, isNew: !row, typed: Object.fromEntries(changed) }
    }),
    removed: began.flatMap(({ key }) => (keys.has(key) ? [] : key)),
  }
}

function rowsWith(
  began: readonly AnyRow[],
  { section, rows, removed }: TypedEdit[Section] & { section: Section },
): AnyRow[] {
  const seen = new Set([...removed, ...rows.map(({ key }) => key)])
  const typedOver = rows.flatMap(({ key, isNew, typed }) => {
    const row = began.find((one) => one.key === key) ?? (isNew ? blankRow(section, key) : null)
    return row ? ({ ...row, typed: { ...row.typed, ...typed } } as AnyRow) : []
  })
  return [...typedOver, ...began.filter(({ key }) => !seen.has(key))]
}
