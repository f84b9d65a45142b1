import {
  isEmptyBase,
  normalizeFields,
  type SyncedField,
  type SyncedFields,
  sameKeyValue,
} from './calendarFields'

/**
 * Groups of fields that are taken together, from either the library or the phone. An event with its start from the
 * library and its end from the phone would have a time nobody chose, and could end before it starts.
 */
const UNITS: readonly SyncedField[][] = [
  ['name'],
  ['location'],
  ['link'],
  ['allDay', 'startsAt', 'endsAt', 'startDay', 'endDay'],
]

type Copies = {
  /** The fields as both sides last agreed on them. */
  base: Partial<SyncedFields> | null
  libraryFields: Partial<SyncedFields>
  /** The fields in the phone's calendar. */
  phoneFields: Partial<SyncedFields>
  libraryUpdatedAt: string | null
  phoneModifiedAt: string | null
  /** The phone's calendar is read-only, so its values always win. */
  readOnly: boolean
}

export type FieldMerge = {
  mergedFields: SyncedFields
  changesForLibrary: Partial<SyncedFields>
  changesForPhone: Partial<SyncedFields>
}

/** Merges an event in the library with its copy in the phone's calendar. */
export function mergeFields(copies: Copies): FieldMerge {
  const library = normalizeFields(copies.libraryFields)
  const phoneFields = normalizeFields(copies.phoneFields)
  const base = isEmptyBase(copies.base) ? null : normalizeFields(copies.base ?? {})
  const merge: FieldMerge = {
    mergedFields: { ...phoneFields },
    changesForLibrary: {},
    changesForPhone: {},
  }
  for (const unit of UNITS) {
    const agree = (a: SyncedFields, b: SyncedFields) => unit.every((key) => sameKeyValue(a, b, key))
    const libraryChanged = base === null || !agree(library, base)
    const phoneChanged = base === null || !agree(phoneFields, base)
    const isSettled = copies.readOnly || agree(library, phoneFields)
    const isConflict = libraryChanged === phoneChanged
    const libraryWins = !isSettled && (isConflict ? libraryChangedLater(copies) : libraryChanged)
    const winner = libraryWins ? library : phoneFields
    for (const key of unit) {
      copyField(merge.mergedFields, winner, key)
      if (!sameKeyValue(library, winner, key)) copyField(merge.changesForLibrary, winner, key)
      if (!sameKeyValue(phoneFields, winner, key)) copyField(merge.changesForPhone, winner, key)
    }
  }
  return merge
}

/** The fields to write to the phone. If one field of a group in `UNITS` has changed, the whole group is written. */
export function fieldsToSend({ mergedFields, changesForPhone }: FieldMerge): Partial<SyncedFields> {
  const sent: Partial<SyncedFields> = {}
  for (const unit of UNITS) {
    if (unit.some((key) => Object.hasOwn(changesForPhone, key)))
      for (const key of unit) copyField(sent, mergedFields, key)
  }
  return sent
}

/**
 * Adds the fields in `sent` to `base` if the phone now has them. The app may have been closed
 * before they reached the phone.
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

function libraryChangedLater({ libraryUpdatedAt, phoneModifiedAt }: Copies): boolean {
  if (libraryUpdatedAt === null) return false
  return phoneModifiedAt === null || Date.parse(libraryUpdatedAt) > Date.parse(phoneModifiedAt)
}

function copyField<Key extends SyncedField>(
  to: Partial<SyncedFields>,
  from: SyncedFields,
  key: Key,
) {
  to[key] = from[key]
}
