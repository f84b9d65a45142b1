import { type CamelCase, camelCase } from '@fendles/core/schema/camelCase'
import type { ColumnKind } from '@fendles/core/schema/column'
import type { Table } from '@fendles/core/schema/defineTable'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { SqlRow } from '../database/port'
import { tableByName } from '../schema/tables'

const WORDS = { item: 'note', entity: 'thing', category: 'fendle' } as const

/** Becomes `venueEntityId`, not `venueThingId`, because events store this name in `overridden`. */
const KEPT_NAME = 'venue_entity_id'

type OurWord<Word> = Word extends keyof typeof WORDS ? (typeof WORDS)[Word] : Word

type OurWords<Column> = Column extends typeof KEPT_NAME
  ? Column
  : Column extends `${infer Word}_${infer Rest}`
    ? `${OurWord<Word>}_${OurWords<Rest>}`
    : OurWord<Column>

/**
 * A row as returned by `decodeRow`: `item_id` becomes `noteId`, JSON is parsed and booleans are
 * converted. Columns that aren't in the table, such as computed ones, keep their values.
 */
export type DecodedRow<T extends Table, Row = StoredRow<T>> = {
  [Name in keyof Row as CamelCase<OurWords<Name>>]: Name extends keyof T['columns']
    ? DecodedValue<T['columns'][Name]['spec']['kind'], Row[Name]>
    : Row[Name]
}

type DecodedValue<Kind extends ColumnKind, Value> = Kind extends 'boolean'
  ? boolean
  : Kind extends 'json'
    ? unknown
    : Value

export function decodeRow<T extends Table, Row extends SqlRow = StoredRow<T>>(
  table: T,
  row: Row,
): DecodedRow<T, Row>
export function decodeRow(table: string, row: SqlRow): Record<string, unknown>
export function decodeRow(table: Table | string, row: SqlRow): Record<string, unknown> {
  const columns = (typeof table === 'string' ? tableByName(table) : table)?.columns
  const decoded: Record<string, unknown> = {}
  for (const [column, value] of Object.entries(row)) {
    const kind = columns?.[column]?.spec.kind
    const name = fieldName(column)
    if (kind === 'json') decoded[name] = parsedJson(value)
    else if (kind === 'boolean') decoded[name] = Number(value) === 1
    else decoded[name] = value
  }
  return decoded
}

// Cached, because a long list needs the same few names again and again.
const fieldNames = new Map<string, string>()

function fieldName(column: string): string {
  const cached = fieldNames.get(column)
  if (cached !== undefined) return cached
  const name = camelCase(column === KEPT_NAME ? column : inOurWords(column))
  fieldNames.set(column, name)
  return name
}

function inOurWords(column: string): string {
  const words = column.split('_').map((word) => (isTableWord(word) ? WORDS[word] : word))
  return words.join('_')
}

function isTableWord(word: string): word is keyof typeof WORDS {
  return Object.hasOwn(WORDS, word)
}
