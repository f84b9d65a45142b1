import type { LibraryReader } from '@fendles/client/database/port'
import { Sql } from '@fendles/core/schema/sql'

// Compares what people did on several devices with what their library shows in the end.

/** What a person sees in a library: the fields of its records, and whether they are deleted. */
export type Shown = ReadonlyMap<string, ShownRecord>

type ShownRecord = {
  kind: 'fendle' | 'smart fendle' | 'note' | 'place' | 'event' | 'product' | 'task'
  isGone: boolean
  /** Includes the record's fendles, except the Inbox, because people don't choose it. */
  fields: Readonly<Record<string, string | null>>
  isInInbox: boolean
}

type Row = { id: string; kind: ShownRecord['kind']; isGone: number; fields: string; on: string }

export async function readShown(db: LibraryReader): Promise<Shown> {
  const rows = await db.getAll<Row>(
    Sql`SELECT id, 'fendle' AS kind, deleted_at IS NOT NULL AS isGone,
      json_object('name', name, 'parent', parent_id) AS fields, '[]' AS "on" FROM categories WHERE name != 'Inbox'
    UNION ALL SELECT id, 'smart fendle', deleted_at IS NOT NULL,
      json_object('filters', filters ->> '$.text'), '[]' FROM smart_fendles
    UNION ALL SELECT id, 'note', deleted_at IS NOT NULL, '{}',
      (SELECT json_group_array(category_id) FROM item_categories
        WHERE item_id = items.id AND deleted_at IS NULL) FROM items
    UNION ALL SELECT id, kind, deleted_at IS NOT NULL,
      json_object('name', name, 'kind', kind, 'visited', state_at, 'phone', attributes ->> '$.phone',
        'place', (SELECT id FROM entities p WHERE p.id = e.venue_entity_id AND p.deleted_at IS NULL)),
      (SELECT json_group_array(category_id) FROM entity_categories
        WHERE entity_id = e.id AND deleted_at IS NULL) FROM entities e`,
  )
  const fendleIds = new Set(rows.flatMap(({ id, kind }) => (kind === 'fendle' ? id : [])))
  return new Map(
    rows.map(({ id, kind, isGone, ...row }) => {
      const on: string[] = JSON.parse(row.on)
      const fields = JSON.parse(row.fields)
      const chosen = on.filter((fendleId) => fendleIds.has(fendleId)).sort()
      if (kind === 'event') fields.fendle = chosen.join(' and ') || null
      else for (const fendleId of chosen) fields[fendleId] = 'on it'
      return [id, { kind, isGone: isGone === 1, fields, isInInbox: chosen.length < on.length }]
    }),
  )
}

export type Action = {
  does: string
  /** The text that was written, if any. */
  word: string
  /** The real time, even if the device's clock is wrong. */
  madeAt: number
  writes: Map<string, string | null>
  /** The earlier actions that the device knew about. */
  seen: ReadonlySet<Action>
  opIds: readonly string[]
}

const GONE = 'is gone'

/**
 * Returns the fields that a step changed, with their new values. Leaves out changes that only follow from deleting or
 * restoring another record.
 */
export function writesBetween(before: Shown, after: Shown): Map<string, string | null> {
  const writes = new Map<string, string | null>()
  const deletedOrRestored = new Set(
    [...after].flatMap(([id, { isGone }]) => (before.get(id)?.isGone === isGone ? [] : id)),
  )
  for (const [id, { kind, isGone, fields }] of after) {
    if (deletedOrRestored.has(id)) writes.set(fieldKeyOf(id, GONE), isGone ? 'yes' : 'no')
    if (deletedOrRestored.has(id) || isGone) continue
    const earlier = before.get(id)?.fields ?? {}
    for (const field of new Set([...Object.keys(earlier), ...Object.keys(fields)])) {
      const [was = null, is = null] = [earlier[field], fields[field]]
      const follows = [field, was, is].some((name) => name !== null && deletedOrRestored.has(name))
      if (was === is || follows) continue
      writes.set(fieldKeyOf(id, field), is)
      // Changing a thing counts as a wish to keep it, even if another device has just deleted it.
      // Taking it off a fendle doesn't.
      if (is !== null && ['place', 'event', 'product', 'task'].includes(kind))
        writes.set(fieldKeyOf(id, GONE), 'no')
    }
  }
  return writes
}

/** Returns the fields that an undo overwrote although they had newer values. */
export function changedSince(
  undone: Action,
  { before, writes }: { before: Shown; writes: Action['writes'] },
) {
  const fieldKeys = [...writes.keys()].filter((fieldKey) => undone.writes.has(fieldKey))
  return fieldKeys.filter((fieldKey) => valueAt(before, fieldKey) !== undone.writes.get(fieldKey))
}

function valueAt(shown: Shown, fieldKey: string): string | null {
  const [id = '', field = ''] = fieldKey.split(': ')
  const record = shown.get(id)
  if (field === GONE) return record?.isGone ? 'yes' : 'no'
  return record?.fields[field] ?? null
}

type Ending = {
  first: Shown
  last: Shown
  actions: readonly Action[]
  isRefused(action: Action): boolean
  /** With wrong clocks, nobody can tell which change was later. */
  haveRightClocks: boolean
}

export function findUnintendedResults(ending: Ending): string[] {
  return [
    ...wronglyRefused(ending),
    ...wronglyChanged(ending),
    ...wronglyFiled(ending),
    ...unreachableFendles(ending),
  ]
}

/**
 * A change may only be refused if its device didn't know about another change to the same records, or if an earlier
 * change to them was refused too.
 */
function wronglyRefused({ last, actions, isRefused }: Ending): string[] {
  const recordsOf = ({ writes }: Action) =>
    [...writes]
      .flatMap(([fieldKey, value]) => [...fieldKey.split(': '), value ?? ''])
      .filter((id) => last.has(id))
  const isExpected = (action: Action) => {
    const records = new Set(recordsOf(action))
    return actions.some(
      (other) =>
        (areApart(action, other) || (action.seen.has(other) && isRefused(other))) &&
        recordsOf(other).some((id) => records.has(id)),
    )
  }
  return actions
    .filter((action) => isRefused(action) && !isExpected(action))
    .map(({ does }) => `${does} was refused, and nobody else had changed that`)
}

/**
 * Each field must have its latest value. If devices changed it without knowing about each other,
 * any of their values is fine. But the latest change decides if a fendle or thing is deleted.
 */
function wronglyChanged({ first, last, actions, isRefused, haveRightClocks }: Ending): string[] {
  const isGone = (id: string) => last.get(id)?.isGone ?? false
  const done = actions.filter((action) => !isRefused(action))
  const fieldKeys = new Set([
    ...[...first].flatMap(([id, { fields }]) =>
      [GONE, ...Object.keys(fields)].map((field) => fieldKeyOf(id, field)),
    ),
    ...done.flatMap(({ writes }) => [...writes.keys()]),
  ])
  return [...fieldKeys].flatMap((fieldKey) => {
    const [id = '', field = ''] = fieldKey.split(': ')
    if (field !== GONE && (isGone(id) || isGone(field))) return []
    const all = done.filter(({ writes }) => writes.has(fieldKey))
    const latest = all
      .filter((action) => !all.some((other) => other.seen.has(action)))
      .toSorted((a, b) => b.madeAt - a.madeAt)
    const kind = last.get(id)?.kind
    const doesLatestWin = field === GONE && kind !== 'note' && haveRightClocks
    const winning = doesLatestWin ? latest.slice(0, 1) : latest
    const meant = new Set(winning.map(({ writes }) => writes.get(fieldKey) ?? null))
    if (latest.length === 0) meant.add(valueAt(first, fieldKey))
    // If the intended fendle or place was deleted, the field is empty.
    if ([...meant].some((value) => value !== null && isGone(value))) meant.add(null)
    const wasDeletedApart = actions.some(
      (action) =>
        action.writes.get(fieldKeyOf(field, GONE)) === 'yes' &&
        latest.some((other) => areApart(action, other)),
    )
    const is = valueAt(last, fieldKey)
    // A record without a fendle returns to its old fendle when that fendle is restored.
    const isBack =
      meant.has(null) &&
      actions.some(({ writes }) => writes.get(fieldKeyOf(is ?? '', GONE)) === 'no')
    if (isBack || meant.has(is) || wasDeletedApart) return []
    const by = latest.map(({ does }) => does).join(', ') || 'nobody'
    return `${kind} ${fieldKey} is ${is}, not ${[...meant].join(' or ')} (${by})`
  })
}

/** Notes must be either on fendles or in the Inbox, and events on one fendle at most. */
function wronglyFiled({ first, last }: Ending): string[] {
  return [...last].flatMap(([id, { kind, isGone, fields, isInInbox }]) => {
    // New notes wait until the server has chosen a fendle.
    if (!first.has(id) || isGone || !['note', 'event'].includes(kind)) return []
    if (kind === 'event') return fields.fendle?.includes(' and ') ? `${id} is on two fendles` : []
    const on = Object.keys(fields)
    if (on.some((fendleId) => last.get(fendleId)?.isGone)) return `${id} is on a deleted fendle`
    if (isInInbox === (on.length === 0)) return []
    return isInInbox ? `${id} is on a fendle and in the Inbox` : `${id} is on nothing`
  })
}

/** Two devices can move two fendles into each other. */
function unreachableFendles({ last }: Ending): string[] {
  const isReachable = (id: string, levels = 10): boolean => {
    const fendle = last.get(id)
    const parentId = fendle?.fields.parent ?? null
    return (
      fendle?.isGone === false && levels > 0 && (!parentId || isReachable(parentId, levels - 1))
    )
  }
  const left = [...last].filter(([, { kind, isGone }]) => kind === 'fendle' && !isGone)
  return left.flatMap(([id]) => (isReachable(id) ? [] : `fendle ${id} can't be reached`))
}

/** Whether both actions were done without knowing about the other one. */
const areApart = (a: Action, b: Action) => a !== b && !a.seen.has(b) && !b.seen.has(a)

const fieldKeyOf = (id: string, field: string) => `${id}: ${field}`
