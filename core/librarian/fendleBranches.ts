import type { FendleId, NoteId } from '../ids/recordId'
import type { LibrarianAct } from '../wire/librarian'
import { numberWording } from '../wording/count'
import { type ActPayload, beforeOf, countField, listField, textField } from './payloadFields'

export const BRANCH_NOTES_SHOWN = 4

type Act = Pick<LibrarianAct, 'id' | 'opType' | 'payload' | 'targetItemId' | 'targetCategoryId'>

/** What is known of the library. What is missing is not read yet. */
export type BranchLibrary = {
  noteTitles: ReadonlyMap<string, string>
  fendles: ReadonlyMap<string, { name: string; parentId: FendleId | null }>
  /** The notes on each fendle that have a title. */
  fendleNotes: ReadonlyMap<string, readonly { id: NoteId; title: string }[]>
  noteFendles: ReadonlyMap<string, readonly FendleId[]>
}

export const EMPTY_BRANCH_LIBRARY: BranchLibrary = {
  noteTitles: new Map(),
  fendles: new Map(),
  fendleNotes: new Map(),
  noteFendles: new Map(),
}

export type BranchNote = { id: string | null; title: string }

type BranchStatus =
  'new' | 'deleted' | 'folds' | 'moves' | 'renamed' | 'gains' | 'loses' | 'changes'

/** What a change set does to one fendle. */
export type FendleBranch = {
  key: string
  fendleName: string
  parentName: string | null
  status: BranchStatus
  statusLine: string | null
  /** The first few of them. */
  arriving: BranchNote[]
  arrivingTotal: number
  leaving: BranchNote[]
  leavingTotal: number
  /** Null where it can't be told. */
  staying: number | null
  note: string | null
}

/** Notes that come or go, each counted once. */
class NoteList {
  readonly shown: BranchNote[] = []
  total = 0
  private readonly known = new Set<string>()

  add(note: BranchNote): void {
    const key = note.id ?? `title:${note.title}`
    if (this.known.has(key)) return
    this.known.add(key)
    this.total++
    if (this.shown.length < BRANCH_NOTES_SHOWN) this.shown.push(note)
  }

  atLeast(total: number): void {
    this.total = Math.max(this.total, total)
  }

  has(id: string): boolean {
    return this.known.has(id)
  }
}

type Draft = {
  key: string
  fendleId: string | null
  name: string
  parentName: string | null
  isNew: boolean
  isDeleted: boolean
  foldsInto: string | null
  movesFrom: string | null
  movesTo: string | null
  renamedFrom: string | null
  arriving: NoteList
  leaving: NoteList
  /** Those that leave without a title to show. */
  untitledLeaving: number
  note: string | null
}

type Place = { id: string | null; name: string }

/** What happens to each fendle that the acts touch, in the order in which they touch them. */
export function buildFendleBranches(
  actions: readonly Act[],
  library: BranchLibrary = EMPTY_BRANCH_LIBRARY,
): FendleBranch[] {
  const drafts = new Map<string, Draft>()

  function branchAt(key: string, { id, name }: Place): Draft {
    const known = drafts.get(key)
    if (known) return known
    const draft: Draft = {
      key,
      fendleId: id,
      name,
      parentName: null,
      isNew: false,
      isDeleted: false,
      foldsInto: null,
      movesFrom: null,
      movesTo: null,
      renamedFrom: null,
      arriving: new NoteList(),
      leaving: new NoteList(),
      untitledLeaving: 0,
      note: null,
    }
    drafts.set(key, draft)
    return draft
  }
  const branchOf = (place: Place) =>
    branchAt(place.id === null ? `name:${place.name}` : `id:${place.id}`, place)
  const nameOf = (id: string | null | undefined) => (id && library.fendles.get(id)?.name) || null

  function makeFendle({ id, opType, payload }: Act): void {
    const name = textField(payload, 'name', 'categoryName')
    if (!name) return
    const branch = branchAt(`new:${id}`, { id: null, name })
    branch.isNew = true
    branch.parentName = textField(payload, 'parentPath', 'parentName')
    if (opType === 'create_category') {
      if (branch.arriving.total === 0) branch.note ??= 'Starts empty.'
      return
    }
    const noteIds = listField(payload, 'itemIds')
    const samples = listField(payload, 'sampleContents')
    for (const [index, noteId] of noteIds.entries()) {
      const title = library.noteTitles.get(noteId)?.trim() || samples[index]
      if (title) branch.arriving.add({ id: noteId, title })
    }
    branch.arriving.atLeast(countField(payload, 'itemCount') ?? noteIds.length)
  }

  function mergeFendles({ payload, targetCategoryId }: Act): void {
    const sourceId = textField(payload, 'sourceCategoryId') ?? trimmed(targetCategoryId)
    const targetId = textField(payload, 'targetCategoryId')
    const sourceName =
      textField(payload, 'sourcePath', 'sourceName', 'sourceCategoryName') ?? nameOf(sourceId)
    const targetName =
      textField(payload, 'targetPath', 'targetName', 'targetCategoryName') ?? nameOf(targetId)
    if (!sourceName || !targetName) return
    const notes = sourceId === null ? undefined : library.fendleNotes.get(sourceId)
    const moved = countField(payload, 'movedItemCount') ?? notes?.length ?? 0
    const source = branchOf({ id: sourceId, name: sourceName })
    const target = branchOf({ id: targetId, name: targetName })
    source.foldsInto = targetName
    for (const list of [source.leaving, target.arriving]) {
      for (const note of notes ?? []) list.add(note)
      list.atLeast(moved)
    }
    const inner = countField(payload, 'reparentedChildCount') ?? 0
    const innerWording = `${inner} ${inner === 1 ? 'sub-fendle' : 'sub-fendles'}`
    if (inner > 0) source.note = `Its ${innerWording} move under “${targetName}” too.`
    else if (source.leaving.total === 0 && notes) source.note = 'It holds nothing.'
  }

  /** The fendle that an act is about. */
  function fendleOf({ payload, targetCategoryId }: Act, ...nameFields: string[]): Place | null {
    const id = textField(payload, 'categoryId') ?? trimmed(targetCategoryId)
    const name = textField(payload, ...nameFields) ?? nameOf(id)
    return name === null ? null : { id, name }
  }

  function moveFendle(act: Act): void {
    const { payload } = act
    const fendle = fendleOf(act, 'categoryPath', 'categoryName', 'name')
    if (!fendle) return
    const branch = branchOf(fendle)
    const parentId = library.fendles.get(fendle.id ?? '')?.parentId
    branch.movesFrom = textField(beforeOf(payload), 'parent') ?? nameOf(parentId)
    const toId = payload?.parentId
    const newParent = toId === null ? 'Top level' : nameOf(textField(payload, 'parentId'))
    branch.movesTo = textField(payload, 'parentPath', 'parentName') ?? newParent
    branch.parentName = branch.movesTo
  }

  function fileNotes(act: Act): void {
    const { opType, payload } = act
    const isMany = opType === 'move_items'
    const noteId = trimmed(act.targetItemId) ?? textField(payload, 'itemId')
    const noteIds = isMany ? listField(payload, 'itemIds') : noteId ? [noteId] : []
    const listed = listField(payload, 'categoryIds')
    const onlyId = trimmed(act.targetCategoryId)
    const targetIds = listed.length > 0 || !onlyId ? listed : [onlyId]
    const ownTitle = isMany ? null : textField(payload, 'itemTitle')
    const notes = noteIds.map((id) => ({
      id,
      title: library.noteTitles.get(id)?.trim() || ownTitle,
    }))
    const targets = targetIds.flatMap((id, index) => {
      const name = nameOf(id) ?? targetName(payload, index)
      return name ? [{ id, name }] : []
    })
    for (const target of targets) {
      const { arriving } = branchOf(target)
      // What is there already doesn't arrive.
      const isThere = (id: string) => library.noteFendles.get(id)?.some((on) => on === target.id)
      const coming = notes.filter(({ id }) => !isThere(id))
      for (const { id, title } of coming) if (title) arriving.add({ id, title })
      const isWhole = isMany && coming.length === notes.length
      if (isWhole) arriving.atLeast(countField(payload, 'itemCount') ?? 0)
    }
    if (targetIds.length === 0) return
    for (const { id, title } of notes) {
      for (const place of placesLeft(payload, { id, targetIds, targets })) {
        const branch = branchOf(place)
        if (title) branch.leaving.add({ id, title })
        else branch.untitledLeaving++
      }
    }
  }

  function placesLeft(
    payload: ActPayload,
    { id, targetIds, targets }: { id: string; targetIds: string[]; targets: Place[] },
  ): Place[] {
    const current = library.noteFendles.get(id)
    if (current) {
      return current.flatMap((fendleId) => {
        const name = targetIds.includes(fendleId) ? null : nameOf(fendleId)
        return name ? [{ id: fendleId, name }] : []
      })
    }
    const names = listField(beforeOf(payload), 'categories')
    const left = names.filter((name) => !targets.some((target) => target.name === name))
    return left.map((name) => ({ id: null, name }))
  }

  const read: Record<string, (act: Act) => void> = {
    create_category: makeFendle,
    file_cluster: makeFendle,
    merge_categories: mergeFendles,
    reparent_category: moveFendle,
    rename_category(act) {
      const fendle = fendleOf(act, 'name')
      if (fendle) branchOf(fendle).renamedFrom = textField(act.payload, 'oldName')
    },
    delete_category(act) {
      const fendle = fendleOf(act, 'categoryName', 'name')
      if (fendle) Object.assign(branchOf(fendle), { isDeleted: true, note: 'It holds nothing.' })
    },
    move_item: fileNotes,
    move_items: fileNotes,
    set_item_categories: fileNotes,
  }
  for (const act of actions) read[act.opType]?.(act)
  return [...drafts.values()].flatMap((draft) => finished(draft, library) ?? [])
}

function finished(draft: Draft, library: BranchLibrary): FendleBranch | null {
  const { key, name, parentName, arriving, leaving, note } = draft
  const leavingTotal = leaving.total + draft.untitledLeaving
  const state = statusOf(draft, leavingTotal)
  if (!state) return null
  return {
    key,
    fendleName: name,
    parentName,
    ...state,
    note,
    arriving: arriving.shown,
    arrivingTotal: arriving.total,
    leaving: leaving.shown,
    leavingTotal,
    staying: stayingOn(draft, library),
  }
}

function statusOf(
  draft: Draft,
  leaving: number,
): Pick<FendleBranch, 'status' | 'statusLine'> | null {
  const { foldsInto, movesFrom, movesTo, renamedFrom, arriving } = draft
  if (draft.isDeleted) return { status: 'deleted', statusLine: 'Goes away.' }
  if (foldsInto) return { status: 'folds', statusLine: `Folds into “${foldsInto}”.` }
  if (movesTo || movesFrom) {
    return { status: 'moves', statusLine: moveWording(movesFrom, movesTo) }
  }
  if (renamedFrom) return { status: 'renamed', statusLine: `Was “${renamedFrom}”.` }
  if (draft.isNew) return { status: 'new', statusLine: null }
  if (arriving.total > 0 && leaving > 0) {
    return { status: 'changes', statusLine: 'Notes move in and out.' }
  }
  const says = (total: number, one: string, many: string) =>
    total === 1 ? `1 note ${one} ` : `${numberWording(total)} notes ${many} `
  if (arriving.total > 0) {
    return { status: 'gains', statusLine: `${says(arriving.total, 'moves', 'move')}here.` }
  }
  return leaving > 0
    ? { status: 'loses', statusLine: `${says(leaving, 'leaves', 'leave').trim()}.` }
    : null
}

function moveWording(from: string | null, to: string | null): string {
  if (from && to) return `Moves from “${from}” to “${to}”.`
  return to ? `Moves under “${to}”.` : `Moves out from under “${from}”.`
}

function stayingOn(draft: Draft, library: BranchLibrary): number | null {
  const notes = draft.fendleId === null ? undefined : library.fendleNotes.get(draft.fendleId)
  if (!notes || draft.isDeleted || draft.foldsInto) return null
  if (draft.movesTo || draft.movesFrom || draft.renamedFrom) return notes.length
  return notes.filter(({ id }) => !draft.leaving.has(id)).length
}

function targetName(payload: ActPayload, index: number): string | null {
  const named = ['categoryPaths', 'categoryNames'].map((field) => listField(payload, field)[index])
  const single = ['toCategoryPath', 'categoryPath', 'toCategoryName', 'categoryName', 'toCategory']
  return named.find(Boolean) ?? textField(payload, ...single)
}

function trimmed(id: string | null): string | null {
  return id?.trim() || null
}

const BRANCH_OPS = new Set([
  'create_category',
  'file_cluster',
  'merge_categories',
  'reparent_category',
  'rename_category',
  'delete_category',
  'move_item',
  'move_items',
  'set_item_categories',
])

/** The fendles that have to be read for the branches. */
export function branchFendleIds(actions: readonly Act[]): string[] {
  const single = ['categoryId', 'sourceCategoryId', 'targetCategoryId', 'parentId']
  return idsNamed(actions, ({ payload, targetCategoryId }) => [
    trimmed(targetCategoryId),
    ...listField(payload, 'categoryIds'),
    ...single.map((field) => textField(payload, field)),
  ])
}

export function branchNoteIds(actions: readonly Act[]): string[] {
  return idsNamed(actions, ({ payload, targetItemId }) => [
    trimmed(targetItemId),
    textField(payload, 'itemId'),
    ...listField(payload, 'itemIds'),
  ])
}

function idsNamed(actions: readonly Act[], idsOf: (act: Act) => (string | null)[]): string[] {
  const read = actions.filter(({ opType }) => BRANCH_OPS.has(opType))
  return [...new Set(read.flatMap(idsOf).filter((id) => id !== null))].sort()
}
