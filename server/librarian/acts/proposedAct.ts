import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { librarian_acts } from '../../storage/serverTables'
import type { FendleFields } from './changes'
import type { Filings } from './filings'
import type { ThingFields } from './thingChanges'

/** A sentence of a note that speaks for an act. Its words are looked up when somebody asks. */
export type Because = { noteId: NoteId; from: number; to: number; hash: string }

/** A fendle that an act makes. It has its id from the start, so others of its set can name it. */
type NewFendle = {
  fendleKey: FendleId
  name: string
  description: string | null
  /** A fendle of the library that it goes into. */
  parentId?: FendleId | null
  /** Or one that an earlier act of the same set makes. */
  parentFendleKey?: FendleId
}

/** Onto a new fendle, or onto one that is there. */
type Cluster = { itemIds: NoteId[]; unfileFromOthers: boolean } & (
  | NewFendle
  | { filesIntoExisting: true; existingCategoryId: FendleId }
)

/** Each act that the Librarian can do, with the names that the network has for it. */
type Acts = {
  /** The fendles that the note is on afterwards. */
  move_item: { itemId: NoteId; categoryIds: FendleId[] }
  set_item_categories: { itemId: NoteId; categoryIds: FendleId[] }
  create_category: NewFendle
  /** Its notes leave the Inbox, and with `unfileFromOthers` all their other fendles. */
  file_cluster: Cluster
  /** Takes notes off their fendles. In the Inbox they stay. */
  unfile_items: { itemIds: NoteId[] }
  write_category_description: { categoryId: FendleId; description: string }
  /** Null is the top. */
  reparent_category: { categoryId: FendleId; parentId: FendleId | null }
  /** All that is on the source, and in it, goes to the target. */
  merge_categories: { sourceCategoryId: FendleId; targetCategoryId: FendleId }
  /**
   * Only while it holds nothing. With `ifUnfiled` that takes the notes off it that fit nowhere, for
   * which a planned new shape has an act of its own.
   */
  delete_category: { categoryId: FendleId; ifUnfiled?: true }
  /** On these fendles, or else it waits to be filed. The words are gone from here once it's made. */
  create_item: { itemId: NoteId; content?: string; categoryIds: FendleId[] }
  archive_item: { itemId: NoteId }
  /** With `itemId` the act makes the task, under that id, as the note has none. */
  set_task_day: {
    entityId: ThingId
    itemId?: NoteId
    day: string | null
    time: string | null
    timeZone: string | null
  }
  /** Null takes the state away. */
  set_entity_state: { entityId: ThingId; state: string | null; stateAt: string | null }
  /** Nothing that an act could do: the person starts it, and decides about the plan. */
  rebuild_library: { reason: string }
}

export type ActKind = keyof Acts

export type ActOf<Kind extends ActKind> = Kind extends ActKind
  ? { opType: Kind; payload: Acts[Kind] }
  : never

export type ProposedAct = ActOf<ActKind> & { because?: Because }

/** What an act would change, as it was when it was proposed. */
export type Seen = {
  notes?: Record<string, Filings>
  fendles?: Record<string, Partial<FendleFields>>
  things?: Record<string, ThingFields>
}

export type StoredAct = StoredRow<typeof librarian_acts>

/** An act as it was proposed. */
export function readAct({ op_type, payload }: StoredAct): ActOf<ActKind> {
  // Only `proposeActs` writes these.
  return { opType: op_type, payload: JSON.parse(payload) } as ActOf<ActKind>
}

/** Not a part of `readAct`, as it is long for thousands of notes, and few want to know. */
export function readSeen({ seen }: StoredAct): Seen {
  return JSON.parse(seen)
}

/** The notes that an act is about. */
export function noteIdsOf({ opType, payload }: ActOf<ActKind>): NoteId[] {
  if (opType === 'move_item' || opType === 'set_item_categories' || opType === 'archive_item') {
    return [payload.itemId]
  }
  return opType === 'file_cluster' || opType === 'unfile_items' ? payload.itemIds : []
}

/** The fendles of the library that an act is about. */
export function fendleIdsOf({ opType, payload }: ActOf<ActKind>): FendleId[] {
  switch (opType) {
    case 'merge_categories':
      return [payload.sourceCategoryId, payload.targetCategoryId]
    case 'write_category_description':
    case 'reparent_category':
    case 'delete_category':
      return [payload.categoryId]
    default:
      return []
  }
}

/** All that an act is about. */
export function subjectsOf(act: ActOf<ActKind>): string[] {
  return [...noteIdsOf(act), ...fendleIdsOf(act), ...thingIdsOf(act)]
}

/** The things of the library that an act is about. */
export function thingIdsOf({ opType, payload }: ActOf<ActKind>): ThingId[] {
  return opType === 'set_task_day' || opType === 'set_entity_state' ? [payload.entityId] : []
}
