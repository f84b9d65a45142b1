import type { NoteId, ThingId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import type {
  RecipeRecord,
  RecipeRecordContent,
  RecipeSelection,
  RecipeVersion,
} from '../records/recordContents'

/** A recipe with its records, all from the same moment. */
export type StoredRecipe = {
  recipeId: ThingId
  /** Passed to guarded writes, which fail if the recipe has changed since it was read. */
  context: RecipeContext
  state: RecipeRecordState
}

export type RecipeRecordState = {
  /** Excludes records that this app can't read. */
  records: StateRecord[]
  /** Refused changes to single records. */
  conflicts: readonly { opId: string }[]
  /** Refused changes to several records at once. */
  groupConflicts: readonly { opId: string }[]
}

export type StateRecord = RecipeRecord & {
  status: 'saved' | 'pending' | 'failed'
  error: string | null
}

/** Each write returns the id of its operation. */
export type RecipeStore = {
  /**
   * Throws if the recipe isn't on this device. With `cookId`, leaves out timers, `occurrence`
   * records and other cooking sessions.
   */
  read(recipeId: ThingId, cookId?: string): Promise<StoredRecipe>
  /** Writes all records or none. Refused if the recipe no longer matches `context`. */
  writeGuardedRecords(write: GuardedWrite): Promise<string>
  /** Writes one record, even if other parts of the recipe have changed. */
  writeRecord(recipeId: ThingId, record: RecordWrite): Promise<string>
  /** Ends a cooking session and records that the recipe was made. `endCook` only ends the session. */
  finishCook(cook: SeenCook & { occurredAt: string; note: string | null }): Promise<string>
  endCook(cook: SeenCook & { endedAt: string }): Promise<string>
  /** `note` is the one that was passed to `finishCook`. */
  undoFinish(cook: SeenCook & { note: string | null }): Promise<string>
  writeFirstVersion(first: FirstVersionWrite): Promise<string>

  /** Strings stored on this device only. Null deletes one. */
  getLocal(key: LocalKey): Promise<string | null>
  setLocal(key: LocalKey, value: string | null): Promise<void>
  /** Does nothing if the current value isn't `expected`. */
  replaceLocal(key: LocalKey, change: { expected: string | null; next: string }): Promise<void>
}

export type LocalKey = readonly [kind: LocalKind, recipeId: ThingId, ...parts: string[]]

type LocalKind =
  'automatic-nutrition' | 'draft' | 'reading-position' | 'source-reading' | 'typed-edit'

export type RecordWrite = {
  id: string
  /** The revision that the change is based on. 0 creates a new record. */
  expectedRevision: number
  content: RecipeRecordContent
  op?: 'upsert' | 'delete'
}

export type GuardedWrite = {
  recipeId: ThingId
  context: RecipeContext
  records: RecordWrite[]
  /** A local string to delete in the same transaction. */
  endsLocal?: LocalKey
}

export type SeenCook = { recipeId: ThingId; sessionId: string; sessionRevision: number }

/** Adds a first version to an older recipe that has none. */
export type FirstVersionWrite = {
  recipeId: ThingId
  noteId: NoteId
  context: RecipeContext
  version: { id: string; content: RecipeVersion }
  selection: { id: string; content: RecipeSelection }
}
