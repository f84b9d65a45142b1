import { isInboxFendle } from '../fendles/inboxFendle'
import type { FendleId, NoteId } from '../ids/recordId'
import type { LibrarianAct } from '../wire/librarian'
import { count, numberWording } from '../wording/count'
import { type ActKind, isActKind } from './describeAct'
import { type ActPayload, listField, textField } from './payloadFields'

const MAX_NOTES_SHOWN = 4

type Act = Pick<LibrarianAct, 'id' | 'opType' | 'payload' | 'facts'>

/** What the phone knows about the fendles and notes that the acts refer to. */
export type LibraryOfActs = {
  fendles: ReadonlyMap<string, { name: string; parentId: FendleId | null }>
  fendleNotes: ReadonlyMap<string, readonly NoteId[]>
  noteFendles: ReadonlyMap<string, readonly FendleId[]>
}

/** `title` is only set for a note that the Librarian creates. */
export type AffectedNote = { id: string; title: string | null }

type FendleStatus = 'new' | 'deleted' | 'folds' | 'moves' | 'gains' | 'loses' | 'changes'

/** How a change set affects one fendle. */
export type AffectedFendle = {
  key: string
  fendleName: string
  parentName: string | null
  status: FendleStatus
  statusLine: string | null
  /** `arriving` and `leaving` contain only the first few notes. */
  arriving: AffectedNote[]
  arrivingTotal: number
  leaving: AffectedNote[]
  leavingTotal: number
  /** How many notes stay. Null for a fendle that is created or removed, or if its notes aren't known. */
  staying: number | null
  /** A remark below the counts, such as "Starts empty." */
  remark: string | null
}

type Draft = {
  key: string
  name: string
  isNew: boolean
  /** Null for a new fendle, or if the fendle's notes aren't known. */
  notes: readonly NoteId[] | null
  parentName: string | null
  isDeleted: boolean
  foldsInto: string | null
  moves: { from: string; to: string } | null
  arriving: Map<string, AffectedNote>
  leaving: Map<string, AffectedNote>
  remark: string | null
}

const MISSING_FENDLE = { name: '', parentId: null }

/** Returns the affected fendles in the order of the acts. */
export function affectedFendles(
  actions: readonly Act[],
  { fendles, fendleNotes, noteFendles }: LibraryOfActs,
): AffectedFendle[] {
  const drafts = new Map<string, Draft>()
  const nameOf = (id: string | null) => (id && fendles.get(id)?.name) || 'Top level'

  function addDraft(key: string, fendle: Pick<Draft, 'name' | 'notes' | 'isNew'>): Draft {
    const nothing = {
      parentName: null,
      isDeleted: false,
      foldsInto: null,
      moves: null,
      remark: null,
    }
    const draft = { key, ...fendle, ...nothing, arriving: new Map(), leaving: new Map() }
    drafts.set(key, draft)
    return draft
  }
  function draftOf(id: string | null): Draft | null {
    const fendle = id === null ? undefined : fendles.get(id)
    if (id === null || !fendle) return null
    return (
      drafts.get(id) ??
      addDraft(id, { name: fendle.name, notes: fendleNotes.get(id) ?? null, isNew: false })
    )
  }

  function makeFendle({ facts, payload }: Act): Draft {
    // The id that the new fendle will get.
    const key = textField(payload, 'fendleKey') ?? ''
    const draft = addDraft(key, { name: facts.name, notes: null, isNew: true })
    const parentId = textField(payload, 'parentFendleKey', 'parentId')
    draft.parentName =
      parentId && (drafts.get(parentId)?.name ?? fendles.get(parentId)?.name ?? null)
    return draft
  }

  type Move = {
    noteIds: readonly string[]
    to: readonly (Draft | null)[]
    leaves(id: string): boolean
  }

  function moveNotes({ noteIds, to, leaves }: Move): void {
    for (const id of noteIds) {
      const note = { id, title: null }
      const on: readonly string[] = noteFendles.get(id) ?? []
      // Notes that are already there don't arrive.
      for (const target of to) if (target && !on.includes(target.key)) target.arriving.set(id, note)
      for (const left of on.filter(leaves)) draftOf(left)?.leaving.set(id, note)
    }
  }

  function fileNote({ payload }: Act): void {
    const targetIds = listField(payload, 'categoryIds')
    const to = targetIds.map(draftOf)
    moveNotes({ noteIds: noteIdsIn(payload), to, leaves: (id) => !targetIds.includes(id) })
  }

  const addToDrafts: Record<ActKind, ((act: Act) => void) | null> = {
    move_item: fileNote,
    set_item_categories: fileNote,
    create_category(act) {
      makeFendle(act).remark = 'Starts empty.'
    },
    file_cluster(act) {
      const { payload } = act
      const existing = draftOf(textField(payload, 'existingCategoryId'))
      const target = existing ?? makeFendle(act)
      const isInbox = (id: string) => isInboxFendle(fendles.get(id) ?? MISSING_FENDLE)
      moveNotes({
        noteIds: noteIdsIn(payload),
        to: [target],
        leaves: (id) => id !== target.key && (payload?.unfileFromOthers === true || isInbox(id)),
      })
    },
    unfile_items: ({ payload }) =>
      moveNotes({ noteIds: noteIdsIn(payload), to: [], leaves: () => true }),
    merge_categories({ payload, facts }) {
      const source = draftOf(textField(payload, 'sourceCategoryId'))
      const target = draftOf(textField(payload, 'targetCategoryId'))
      if (!source || !target) return
      source.foldsInto = target.name
      for (const id of source.notes ?? []) {
        source.leaving.set(id, { id, title: null })
        if (!target.notes?.includes(id)) target.arriving.set(id, { id, title: null })
      }
      const inner = facts.innerFendles
      const innerWording = inner === 1 ? '1 sub-fendle moves' : `${inner} sub-fendles move`
      if (inner > 0) source.remark = `Its ${innerWording} under “${target.name}” too.`
      else if (source.notes?.length === 0) source.remark = 'It holds nothing.'
    },
    reparent_category({ payload }) {
      const id = textField(payload, 'categoryId')
      const draft = draftOf(id)
      if (!draft) return
      const to = nameOf(textField(payload, 'parentId'))
      draft.moves = { from: nameOf(fendles.get(id ?? '')?.parentId ?? null), to }
      draft.parentName = to
    },
    delete_category({ payload }) {
      const draft = draftOf(textField(payload, 'categoryId'))
      if (draft) draft.isDeleted = true
    },
    create_item({ payload, facts }) {
      const id = textField(payload, 'itemId') ?? ''
      for (const on of listField(payload, 'categoryIds')) {
        draftOf(on)?.arriving.set(id, { id, title: facts.name })
      }
    },
    // The other acts aren't shown as changes to fendles.
    write_category_description: null,
    archive_item: null,
    set_task_day: null,
    set_entity_state: null,
    rebuild_library: null,
    merge_items: null,
    delete_item: null,
  }
  for (const act of actions) if (isActKind(act.opType)) addToDrafts[act.opType]?.(act)
  return [...drafts.values()].flatMap((draft) => toAffectedFendle(draft) ?? [])
}

function toAffectedFendle(draft: Draft): AffectedFendle | null {
  const state = statusOf(draft)
  if (!state) return null
  const { key, name, notes, parentName, arriving, leaving, isDeleted, foldsInto } = draft
  const remaining = notes?.filter((id) => !leaving.has(id)).length ?? 0
  const contents =
    remaining > 0 ? `It still holds ${count(remaining, 'note')}.` : 'It holds nothing.'
  return {
    key,
    fendleName: name,
    parentName,
    ...state,
    remark: isDeleted ? contents : draft.remark,
    arriving: firstOf(arriving),
    arrivingTotal: arriving.size,
    leaving: firstOf(leaving),
    leavingTotal: leaving.size,
    staying: notes === null || isDeleted || foldsInto ? null : remaining,
  }
}

const firstOf = (notes: Draft['arriving']) => [...notes.values()].slice(0, MAX_NOTES_SHOWN)

function statusOf(draft: Draft): Pick<AffectedFendle, 'status' | 'statusLine'> | null {
  const { isDeleted, foldsInto, moves, isNew, arriving, leaving } = draft
  if (isDeleted) return { status: 'deleted', statusLine: 'Goes away.' }
  if (foldsInto) return { status: 'folds', statusLine: `Folds into “${foldsInto}”.` }
  if (moves) {
    return { status: 'moves', statusLine: `Moves from “${moves.from}” to “${moves.to}”.` }
  }
  if (isNew) return { status: 'new', statusLine: null }
  if (arriving.size > 0 && leaving.size > 0) {
    return { status: 'changes', statusLine: 'Notes move in and out.' }
  }
  const notesWording = (total: number, one: string, many: string) =>
    total === 1 ? `1 note ${one}` : `${numberWording(total)} notes ${many}`
  if (arriving.size > 0) {
    return { status: 'gains', statusLine: `${notesWording(arriving.size, 'moves', 'move')} here.` }
  }
  if (leaving.size === 0) return null
  return { status: 'loses', statusLine: `${notesWording(leaving.size, 'leaves', 'leave')}.` }
}

function noteIdsIn(payload: ActPayload): string[] {
  const id = textField(payload, 'itemId')
  return id === null ? listField(payload, 'itemIds') : [id]
}

/** Returns only the notes that the acts name, not all notes on a merged fendle. */
export function noteIdsOfActs(actions: readonly Act[]): string[] {
  return [...new Set(actions.flatMap(({ payload }) => noteIdsIn(payload)))].sort()
}

export function fendleIdsOfActs(actions: readonly Act[]): string[] {
  const single = ['categoryId', 'sourceCategoryId', 'targetCategoryId', 'existingCategoryId']
  const named = actions.flatMap(({ payload, facts }) => [
    ...listField(payload, 'categoryIds'),
    ...single.map((field) => textField(payload, field)),
    ...facts.from.map(({ id }) => id),
  ])
  return [...new Set(named.filter((id) => id !== null))].sort()
}
