import { NAME_MAX_LENGTH } from '../limits/limits'
import { recordOf } from '../values/recordOf'
import type { AttributeMark } from './attributeMeta'
import type { ThingKind } from './thingKinds'

/** `path` is an attribute, or "name" for the name of the thing. */
type EditableField = {
  path: string
  label: string
  kind: 'text' | 'textList' | 'number'
  maxLength: number
  required?: boolean
}

/** The form for editing a thing. Only these kinds have one. */
const FIELDS: Partial<Record<ThingKind, readonly EditableField[]>> = {
  book: [
    { path: 'name', label: 'Title', kind: 'text', maxLength: NAME_MAX_LENGTH, required: true },
    { path: 'authors', label: 'Author', kind: 'textList', maxLength: 300 },
    { path: 'pageCount', label: 'Pages', kind: 'number', maxLength: 5 },
  ],
}

export function editableFieldsOf(kind: ThingKind): readonly EditableField[] {
  return FIELDS[kind] ?? []
}

type Details = { name: string; attributes: unknown }

/** The current value of each field, as the text that the person edits. */
export function typedValues(
  fields: readonly EditableField[],
  { name, attributes }: Details,
): Record<string, string> {
  const stored: Record<string, unknown> = { ...recordOf(attributes), name }
  return Object.fromEntries(
    fields.map(({ path }) => {
      const value = stored[path]
      return [path, Array.isArray(value) ? value.join(', ') : String(value ?? '')]
    }),
  )
}

export function fieldProblem(field: EditableField, typed: string): string | null {
  const { label, kind, maxLength, required } = field
  const text = typed.trim()
  if (text === '') return required ? `${label} can’t be blank.` : null
  if (text.length > maxLength) return `${label} is too long.`
  return kind === 'number' && !/^0*[1-9]\d*$/.test(text) ? `${label} must be a whole number.` : null
}

type ThingEdit =
  | { status: 'unchanged' }
  | { status: 'invalid'; problems: string[] }
  | {
      status: 'changed'
      attributes: Record<string, unknown>
      attributeMeta: Record<string, unknown>
      /** Null if the name doesn't change. */
      name: string | null
    }

type Typed = {
  fields: readonly EditableField[]
  /** By field path. Missing fields stay as they are. */
  values: Readonly<Record<string, string>>
  at: Date
}

/** Typed values are marked as the person's own, so details from web pages never overwrite them. */
export function editOfThing(
  thing: Details & { attributeMeta: Record<string, unknown> },
  { fields, values, at }: Typed,
): ThingEdit {
  const before = typedValues(fields, thing)
  const typed = { ...before, ...values }
  const textOf = ({ path }: EditableField) => typed[path]?.trim() ?? ''
  const touched = fields.filter((field) => textOf(field) !== before[field.path]?.trim())
  if (touched.length === 0) return { status: 'unchanged' }
  const problems = touched.flatMap((field) => fieldProblem(field, textOf(field)) ?? [])
  if (problems.length > 0) return { status: 'invalid', problems }

  const mark: AttributeMark = { source: 'user', fetchedAt: at.toISOString() }
  const attributes = { ...recordOf(thing.attributes) }
  const attributeMeta = { ...thing.attributeMeta }
  let name: string | null = null
  for (const field of touched) {
    const { path, kind } = field
    const text = textOf(field)
    if (path === 'name') {
      name = text
      continue
    }
    attributeMeta[path] = mark
    if (text === '') delete attributes[path]
    else attributes[path] = storedValue(kind, text)
  }
  return { status: 'changed', attributes, attributeMeta, name }
}

function storedValue(kind: EditableField['kind'], text: string): unknown {
  if (kind === 'number') return Number(text)
  if (kind === 'text') return text
  // "Martin Luther King, Jr." is one person.
  const entries = text.split(/,(?!\s*[JS]r\b)/).map((entry) => entry.trim())
  return entries.filter((entry) => entry !== '')
}
