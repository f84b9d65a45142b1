import {
  isEmptyBase,
  normalizeFields,
  type SyncedField,
  type SyncedFields,
  sameKeyValue,
} from './calendarFields'

/**
 * Fields that are decided together. The start of one side with the end of the other would be a
 * time that nobody chose, and may end before it starts.
 */
const UNITS: readonly SyncedField[][] = [
  ['name'],
  ['location'],
  ['link'],
  ['allDay', 'startsAt', 'endsAt', 'startDay', 'endDay'],
]

type Copies = {
  /** The fields on which both sides last agreed. */
  base: Partial<SyncedFields> | null
  fendles: Partial<SyncedFields>
  store: Partial<SyncedFields>
  fendlesUpdatedAt: string | null
  storeModifiedAt: string | null
  /** The phone's calendar can't be written: its side always wins. */
  readOnly: boolean
}

export type FieldMerge = {
  next: SyncedFields
  toFendles: Partial<SyncedFields>
  toStore: Partial<SyncedFields>
  /** Fields that both sides had changed; the side changed later won. */
  conflicts: SyncedField[]
}

/** Merges the library's copy of an event with that of the phone's calendar. */
export function mergeFields(copies: Copies): FieldMerge {
  const fendles = normalizeFields(copies.fendles)
  const store = normalizeFields(copies.store)
  const base = isEmptyBase(copies.base) ? null : normalizeFields(copies.base ?? {})
  const merge: FieldMerge = { next: { ...store }, toFendles: {}, toStore: {}, conflicts: [] }
  for (const unit of UNITS) {
    const agree = (a: SyncedFields, b: SyncedFields) => unit.every((key) => sameKeyValue(a, b, key))
    const fendlesChanged = base === null || !agree(fendles, base)
    const storeChanged = base === null || !agree(store, base)
    const isSettled = copies.readOnly || agree(fendles, store)
    const isConflict = !isSettled && fendlesChanged === storeChanged
    if (isConflict) merge.conflicts.push(...unit)
    const fendlesWins = isConflict ? changedLater(copies) : !isSettled && fendlesChanged
    const winner = fendlesWins ? fendles : store
    for (const key of unit) {
      copyField(merge.next, winner, key)
      if (!sameKeyValue(fendles, winner, key)) copyField(merge.toFendles, winner, key)
      if (!sameKeyValue(store, winner, key)) copyField(merge.toStore, winner, key)
    }
  }
  return merge
}

/** The fields that a merge sends to the phone, each with those that are decided with it. */
export function fieldsToSend({ next, toStore }: FieldMerge): Partial<SyncedFields> {
  const sent: Partial<SyncedFields> = {}
  for (const unit of UNITS) {
    if (unit.some((key) => Object.hasOwn(toStore, key)))
      for (const key of unit) copyField(sent, next, key)
  }
  return sent
}

/**
 * The fields on which both sides agree after something was sent, which the app may not have lived to
 * see: what the phone has just so has arrived.
 */
export function baseAfterSending(
  base: Partial<SyncedFields>,
  sent: Partial<SyncedFields>,
  phone: Partial<SyncedFields>,
): Partial<SyncedFields> {
  const after = { ...base }
  const [wanted, present] = [normalizeFields(sent), normalizeFields(phone)]
  for (const unit of UNITS) {
    const isSent = unit.every((key) => Object.hasOwn(sent, key))
    const hasArrived = isSent && unit.every((key) => sameKeyValue(wanted, present, key))
    if (hasArrived) for (const key of unit) copyField(after, wanted, key)
  }
  return after
}

function changedLater({ fendlesUpdatedAt, storeModifiedAt }: Copies): boolean {
  if (fendlesUpdatedAt === null) return false
  return storeModifiedAt === null || Date.parse(fendlesUpdatedAt) > Date.parse(storeModifiedAt)
}

function copyField<Key extends SyncedField>(
  to: Partial<SyncedFields>,
  from: SyncedFields,
  key: Key,
) {
  to[key] = from[key]
}
