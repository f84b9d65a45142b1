import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { librarian_acts } from '../../storage/serverTables'
import type { FendleFields } from './changes'
import type { Filings } from './filings'
import type { ThingFields } from './thingActs'

/** The sentence of a note that explains an act. Only its position and hash are stored; the text is read when needed. */
export type Because = { noteId: NoteId; from: number; to: number; hash: string }

/** A fendle that an act creates. It has its id from the start, so that other acts of the change set can refer to it. */
export type NewFendle = {
  fendleKey: FendleId
  name: string
  description: string | null
  /** An existing parent fendle. */
  parentId?: FendleId | null
  /** Or a parent that an earlier act of the same change set creates. */
  parentFendleKey?: FendleId
}

export type Cluster = { itemIds: NoteId[]; unfileFromOthers: boolean } & (
  | NewFendle
  | { filesIntoExisting: true; existingCategoryId: FendleId }
)

/** The payload of each kind of act. The names are those used in the API. */
type Acts = {
  /**
   * Puts the note on these fendles and takes it off the person's other fendles. For notes in the Inbox, the Librarian
   * may do this without asking.
   */
  move_item: { itemId: NoteId; categoryIds: FendleId[] }
  /** Does the same as `move_item`, but only if the person asked for it or accepts it. */
  set_item_categories: { itemId: NoteId; categoryIds: FendleId[] }
  create_category: NewFendle
  /**
   * Puts the notes on the fendle and takes them out of the Inbox. With `unfileFromOthers`, they also leave the person's
   * other fendles.
   */
  file_cluster: Cluster
  /** Takes notes off all of the person's own fendles except the Inbox. */
  unfile_items: { itemIds: NoteId[] }
  write_category_description: { categoryId: FendleId; description: string }
  /** Null moves the fendle to the top level. */
  reparent_category: { categoryId: FendleId; parentId: FendleId | null }
  merge_categories: { sourceCategoryId: FendleId; targetCategoryId: FendleId }
  /**
   * Deletes the fendle if it is empty. `ifUnfiled` is set if the fendle only becomes empty through
   * the act `unfile_items`.
   */
  delete_category: { categoryId: FendleId; ifUnfiled?: true }
  /** Without fendles, the note is filed automatically later. `content` is removed from the act once the note exists. */
  create_item: { itemId: NoteId; content?: string; categoryIds: FendleId[] }
  archive_item: { itemId: NoteId }
  /** Sets when the task `entityId` is due. If `itemId` is set, creates the task for that note. */
  set_task_day: {
    entityId: ThingId
    itemId?: NoteId
    day: string | null
    time: string | null
    timeZone: string | null
  }
  set_entity_state: { entityId: ThingId; state: string | null; stateAt: string | null }
  /** Only suggests a rebuild. The person starts it, and later decides on its plan. */
  rebuild_library: { reason: string }
}

export type ActKind = keyof Acts

export type ActOf<Kind extends ActKind> = Kind extends ActKind
  ? { opType: Kind; payload: Acts[Kind] }
  : never

export type ProposedAct = ActOf<ActKind> & { because?: Because }

/** The state that an act was based on. */
export type Seen = {
  notes?: Record<string, Filings>
  fendles?: Record<string, Partial<FendleFields>>
  things?: Record<string, ThingFields>
}

export type StoredAct = StoredRow<typeof librarian_acts>

export function readAct({ op_type, payload }: StoredAct): ActOf<ActKind> {
  // The cast is safe, because only the server writes these rows.
  return { opType: op_type, payload: JSON.parse(payload) } as ActOf<ActKind>
}

/**
 * Separate from `readAct`, because this state is rarely needed and can be large: an act may move thousands of notes.
 */
export function readSeen({ seen }: StoredAct): Seen {
  return JSON.parse(seen)
}

export function noteIdsOf({ opType, payload }: ActOf<ActKind>): NoteId[] {
  if (opType === 'move_item' || opType === 'set_item_categories' || opType === 'archive_item') {
    return [payload.itemId]
  }
  return opType === 'file_cluster' || opType === 'unfile_items' ? payload.itemIds : []
}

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

export function subjectsOf(act: ActOf<ActKind>): string[] {
  return [...noteIdsOf(act), ...fendleIdsOf(act), ...thingIdsOf(act)]
}

/** The things that an act changes, or the task that it creates for a note. */
export function thingIdsOf({ opType, payload }: ActOf<ActKind>): ThingId[] {
  return opType === 'set_task_day' || opType === 'set_entity_state' ? [payload.entityId] : []
}
