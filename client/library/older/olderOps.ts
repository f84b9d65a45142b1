import { sixDigitTime } from '@fendles/core/dates/rowTime'
import { fendleIdSchema, idSchema, noteIdSchema } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { z } from 'zod'
import type { SqlRow } from '../../database/port'
import type { StoredOp } from '../../schema/uploadQueue'
import { olderRowsBy } from '../stored/olderRows'
import { forEachPage, jsonText, type OlderFile } from './olderLibrary'
import { isRowOf, type Owner } from './olderOwner'

type OlderOp = StoredOp & {
  /** Why the server refused it; null if it is still waiting to be sent. */
  refusal: { message?: string } | null
  /** False for changes that the app made itself. */
  isByPerson: boolean
}

const WAITING = ['pending', 'inflight', 'blocked']

/**
 * Reads the operations that the server hasn't confirmed or has refused, oldest first. Those from the table
 * `recipe_conflicts` come last.
 */
export async function readOlderOps(file: OlderFile, owner: Owner): Promise<OlderOp[]> {
  const ops: OlderOp[] = []
  await forEachPage(file, { table: 'outbox' }, async (rows) => {
    for (const row of rows) {
      const isWaiting = WAITING.includes(String(row.status))
      if (!isRowOf(owner, row) || !(isWaiting || row.status === 'refused')) continue
      const op = storedOp(row)
      ops.push({
        ...op,
        payload: await toCurrentPayload(file, op),
        refusal: isWaiting ? null : refusalOf(row.last_error),
        isByPerson: (row.lane ?? 'person') === 'person',
      })
    }
  })
  await forEachPage(file, { table: 'recipe_conflicts' }, (rows) => {
    for (const row of rows) {
      if (!isRowOf(owner, row)) continue
      const op = storedOp({ ...row, entity: 'recipe_record', entity_id: row.record_id ?? null })
      ops.push({ ...op, refusal: refusalOf(row.message), isByPerson: true })
    }
  })
  return ops
}

function refusalOf(message: SqlRow[string] | undefined) {
  return typeof message === 'string' ? { message } : {}
}

function storedOp(row: SqlRow): StoredOp {
  const payload = jsonText(row.payload)
  return {
    opId: String(row.op_id),
    entity: String(row.entity),
    entityId: String(row.entity_id),
    op: String(row.op),
    // Deletions could be stored without a payload.
    payload: payload === 'null' ? '{}' : payload,
    clientUpdatedAt: sixDigitTime(String(row.client_updated_at ?? row.created_at)),
  }
}

/**
 * The older format of a change to a note's fendles named only the fendle that was added or removed. The current format
 * lists all fendles of the note, before and after the change.
 */
const olderMoveSchema = z.looseObject({
  itemId: noteIdSchema,
  field: z.literal('categories'),
  newValue: z.object({ categoryId: fendleIdSchema, attached: z.boolean() }),
})

async function toCurrentPayload(file: OlderFile, { entity, payload }: StoredOp): Promise<string> {
  const move = entity === 'correction' ? olderMoveSchema.safeParse(JSON.parse(payload)).data : null
  if (!move) return payload
  const { categoryId, attached } = move.newValue
  const ofNote = { table: noteFilings, column: 'item_id', values: [move.itemId] }
  const otherIds = (await olderRowsBy(file, ofNote))
    .filter((filing) => (filing.deleted_at ?? null) === null)
    .map((filing) => String(filing.category_id))
    .filter((id) => id !== categoryId && idSchema.safeParse(id).success)
  const allIds = [...otherIds, categoryId]
  const [oldValue, newValue] = attached ? [otherIds, allIds] : [allIds, otherIds]
  return JSON.stringify({ ...move, oldValue, newValue })
}
