import { makeRead, type Read } from './makeRead'

export type FilingProgress = {
  status: string
  step: string | null
  createdAt: string
  fendleIds: string[]
  fendleNames: string[]
}

type ProgressRow = {
  status: string
  step: string | null
  createdAt: string
  fendleId: string | null
  fendleName: string | null
}

/** How far the server is with filing a note: a row for each fendle that the note is on. */
export function noteFilingProgressRead(noteId: string): Read<ProgressRow> {
  return makeRead(
    `SELECT i.classification_status AS status, i.processing_step AS step, i.created_at AS createdAt,
      c.id AS fendleId, c.name AS fendleName
    FROM items i
    LEFT JOIN item_categories ic ON ic.item_id = i.id AND ic.deleted_at IS NULL
    LEFT JOIN categories c ON c.id = ic.category_id AND c.deleted_at IS NULL
    WHERE i.id = ? ORDER BY ic.created_at, ic.category_id`,
    [noteId],
  )
}

/** Null when there is no such note. */
export function filingProgressOf(rows: ProgressRow[]): FilingProgress | null {
  const [first] = rows
  if (!first) return null
  const { status, step, createdAt } = first
  const fendles = rows.flatMap(({ fendleId: id, fendleName: name }) =>
    id !== null && name !== null ? [{ id, name }] : [],
  )
  return {
    status,
    step,
    createdAt,
    fendleIds: fendles.map(({ id }) => id),
    fendleNames: fendles.map(({ name }) => name),
  }
}
