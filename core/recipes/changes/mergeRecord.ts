import type { recipe_records } from '../../schema/recipeTables'
import type { StoredRow } from '../../schema/rowTypes'
import { canonicalJson, isSameValue } from '../../values/isSameValue'
import { listOf } from '../../values/listOf'
import type { RecipeRecordChangePayload, SeenRecord } from '../../wire/payloads/recipeAction'

type Content = RecipeRecordChangePayload['content']

type RecordChange = { op: 'upsert' | 'delete'; content: Content }

type StoredRecord = Pick<StoredRow<typeof recipe_records>, 'content' | 'deleted_at'>

/** The previous values of the fields that a change touches. Sent along, so that the server can detect conflicts. */
export function seenRecord(change: RecordChange, stored: StoredRecord | null): SeenRecord {
  if (!stored) return null
  const before = contentOf(stored)
  const names = changedFieldNames(change, before)
  const fields = Object.fromEntries(names.map((name) => [name, before[name] ?? null]))
  return { fields, deleted: stored.deleted_at !== null }
}

/**
 * Applies a change that was based on an earlier state of the record. Returns null if another device has created or
 * deleted the record since, or changed the same field differently: the earlier write wins. Ticked ingredients and
 * changes for a single cook are merged one by one instead, and if two devices finish the same cook, both notes are kept.
 */
export function mergeRecord(
  { op, content, seen }: RecordChange & { seen: SeenRecord },
  stored: StoredRecord | null,
): Content | null {
  if (!stored) return seen ? null : content
  const current = contentOf(stored)
  if (!seen) return stored.deleted_at === null ? withBothNotes(current, content) : content
  if (stored.deleted_at !== null && !seen.deleted) return null
  const merged = { ...current }
  for (const [name, before] of Object.entries(seen.fields)) {
    const wanted = op === 'delete' ? before : content[name]
    if (name === 'checkedUses') merged[name] = mergeTicks(current[name], { before, wanted })
    else if (isSame(current[name], before)) merged[name] = wanted
    // Both devices may have counted up to the same number.
    else if (name === 'sessionChangesRevision') merged[name] = Number(current[name]) + 1
    else if (isSame(current[name], wanted)) continue
    else if (name === 'sessionChanges' && isAddedTo(before, wanted)) {
      merged[name] = [...listOf(current[name]), ...listOf(wanted).slice(listOf(before).length)]
    } else return null
  }
  return merged
}

/**
 * A deletion counts as a change to every field. So does any change to a timer, because a timer
 * merged from two devices would ring at the wrong time.
 */
function changedFieldNames({ op, content }: RecordChange, before: Content): string[] {
  const names = [...new Set([...Object.keys(before), ...Object.keys(content)])]
  const isWhole = op === 'delete' || content.kind === 'timer'
  return isWhole ? names : names.filter((name) => !isSame(before[name], content[name]))
}

/** Merges two records that were created with the same id. */
function withBothNotes(current: Content, content: Content): Content | null {
  // This device may have given the record back to a restored server before it sent the change.
  if (isSame(current, content)) return content
  const { kind, note } = content
  if (kind !== 'occurrence' || current.kind !== kind) return null
  const notes = new Set([current.note, note].filter(Boolean))
  return { ...current, note: notes.size > 0 ? [...notes].join('\n') : null }
}

function isAddedTo(before: unknown, wanted: unknown): boolean {
  return isSame(listOf(wanted).slice(0, listOf(before).length), listOf(before))
}

function mergeTicks(current: unknown, { before, wanted }: { before: unknown; wanted: unknown }) {
  const [ticks, ticksBefore, wantedTicks] = [ticksOf(current), ticksOf(before), ticksOf(wanted)]
  const kept = [...ticks].filter(([key]) => wantedTicks.has(key) || !ticksBefore.has(key))
  const added = [...wantedTicks].filter(([key]) => !ticksBefore.has(key))
  return [...new Map([...kept, ...added]).values()]
}

function ticksOf(value: unknown): Map<string | undefined, unknown> {
  return new Map(listOf(value).map((tick) => [canonicalJson(tick), tick]))
}

function isSame(a: unknown, b: unknown): boolean {
  return isSameValue(a ?? null, b ?? null)
}

function contentOf({ content }: StoredRecord): Content {
  return JSON.parse(content ?? '{}')
}
