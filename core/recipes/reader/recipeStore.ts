import type { NoteId, ThingId } from '../../ids/recordId'
import type { RecipeContext } from '../../wire/payloads/recipeAction'
import type {
  RecipeRecord,
  RecipeRecordContent,
  RecipeSelection,
  RecipeVersion,
} from '../records/recordContents'

/** A recipe as it is stored, as of one moment. */
export type StoredRecipe = {
  recipeId: ThingId
  /** What a change of the recipe is planned over. */
  context: RecipeContext
  state: RecipeRecordState
}

/** Where the records of a recipe stand: saved, on their way, or waiting for the person. */
export type RecipeRecordState = {
  /** Without those that only a newer app can read. What was refused is taken back. */
  records: StateRecord[]
  /** Refused changes of single records. */
  conflicts: readonly { opId: string }[]
  /** Refused changes of several records together. */
  groupConflicts: readonly { opId: string }[]
}

export type StateRecord = RecipeRecord & {
  status: 'saved' | 'pending' | 'failed'
  /** Why it couldn't be sent. */
  error: string | null
}

/** A library as the recipe reader sees it. Each write gives its operation's id. */
export type RecipeStore = {
  /** Fails for a recipe that isn't here. With a cook, no other one is read, nor its timers. */
  read(recipeId: ThingId, cookId?: string): Promise<StoredRecipe>
  /** Writes all records or none, and only while the recipe still is as `context` has it. */
  writeGuardedRecords(write: GuardedWrite): Promise<string>
  /** Writes one record, whatever else has changed in the recipe. */
  writeRecord(recipeId: ThingId, record: RecordWrite): Promise<string>
  finishCook(cook: SeenCook & { occurredAt: string; note: string | null }): Promise<string>
  endCook(cook: SeenCook & { endedAt: string }): Promise<string>
  /** `note` is that of the finish. */
  undoFinish(cook: SeenCook & { note: string | null }): Promise<string>
  prepareOlder(first: FirstVersion): Promise<string>

  /** Texts that stay on this device. Null is no text. */
  getLocal(key: LocalKey): Promise<string | null>
  setLocal(key: LocalKey, value: string | null): Promise<void>
  /** Does nothing if the text isn't `expected` any more. */
  replaceLocal(key: LocalKey, change: { expected: string | null; next: string }): Promise<void>
}

/** What a text is, and the recipe that it is about. */
export type LocalKey = readonly [kind: LocalKind, recipeId: ThingId, ...parts: string[]]

type LocalKind =
  'automatic-nutrition' | 'draft' | 'reading-position' | 'source-reading' | 'typed-edit'

export type RecordWrite = {
  id: string
  /** The revision that the writer saw; 0 makes a new record. */
  expectedRevision: number
  content: RecipeRecordContent
  op?: 'upsert' | 'delete'
}

export type GuardedWrite = {
  recipeId: ThingId
  context: RecipeContext
  records: RecordWrite[]
  /** A text on this device that goes with this write. */
  endsLocal?: LocalKey
}

/** A cook as the person sees it. */
export type SeenCook = { recipeId: ThingId; sessionId: string; sessionRevision: number }

/** What makes a recipe from before there were versions one that has a version. */
export type FirstVersion = {
  recipeId: ThingId
  noteId: NoteId
  context: RecipeContext
  version: { id: string; content: RecipeVersion }
  selection: { id: string; content: RecipeSelection }
}
