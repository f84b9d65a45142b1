import { buildFendleTree } from '../fendles/fendleTree'
import { type FendleId, idFrom, type NoteId } from '../ids/recordId'
import type { LibrarianAct } from '../wire/librarian'
import { type ActPayload, listField, textField } from './payloadFields'
import { existingFendleOf, isNewFendleAct, isUnfilingAct } from './shapeActs'

type Act = Pick<LibrarianAct, 'id' | 'opType' | 'payload' | 'status' | 'facts'>

export type PlannedNotes = {
  /** The number of notes, without those on nested fendles. */
  own: number
  noteIds: NoteId[]
}

export type PlanNode = PlannedNotes & {
  /** Fendles that the plan will create already have their id. */
  id: FendleId
  name: string
  description: string | null
  exists: boolean
  /** 0 for the top level. Everything deeper than 2 counts as 2. */
  level: 0 | 1 | 2
  parentId: FendleId | null
  childIds: FendleId[]
  total: number
}

export type PlanTree = {
  /** Parents come before their children. */
  nodes: PlanNode[]
  /** Notes that don't fit on any fendle. */
  unfiled: PlannedNotes | null
}

type KnownFendle = { id: FendleId; name: string; parentId: FendleId | null }
type Draft = KnownFendle & Pick<PlanNode, 'description' | 'exists'> & PlannedNotes

/** The fendles that a plan creates or fills, together with the fendles above them. */
export function buildPlanTree(
  actions: readonly Act[],
  fendles: readonly KnownFendle[] = [],
): PlanTree {
  const existingById = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  const drafts = new Map<FendleId, Draft>()

  function addExisting(id: FendleId): Draft {
    const found = drafts.get(id)
    if (found) return found
    const fendle = existingById.get(id) ?? { id, name: 'A deleted fendle', parentId: null }
    const empty = { description: null, own: 0, noteIds: [] }
    const draft: Draft = { ...fendle, ...empty, exists: true }
    // Must come before adding the parent, or two fendles inside each other would recurse forever.
    drafts.set(id, draft)
    if (fendle.parentId !== null && existingById.has(fendle.parentId)) addExisting(fendle.parentId)
    return draft
  }

  for (const act of actions.filter(isInPlan)) {
    const { payload } = act
    const existingId = existingFendleOf(act)
    if (existingId !== null) {
      const fendle = addExisting(idFrom(existingId))
      fendle.own += noteCountOf(act)
      fendle.noteIds.push(...noteIdsOf(payload))
    } else if (isNewFendleAct(act)) {
      const id = fendleField(payload, 'fendleKey')
      if (id === null || drafts.has(id)) continue
      const existingParentId = fendleField(payload, 'parentId')
      if (existingParentId) addExisting(existingParentId)
      drafts.set(id, {
        id,
        name: act.facts.name,
        description: textField(payload, 'description'),
        parentId: fendleField(payload, 'parentFendleKey') ?? existingParentId,
        exists: false,
        own: noteCountOf(act),
        noteIds: noteIdsOf(payload),
      })
    }
  }
  return { nodes: toNodes([...drafts.values()]), unfiled: unfiledOf(actions) }
}

function toNodes(drafts: readonly Draft[]): PlanNode[] {
  const tree = buildFendleTree(drafts)
  const nodes: PlanNode[] = []
  function add(draft: Draft, level: PlanNode['level']): number {
    const children = tree.childrenOf(draft.id)
    const node = { ...draft, level, childIds: children.map(({ id }) => id), total: draft.own }
    nodes.push(node)
    for (const child of children) node.total += add(child, level === 0 ? 1 : 2)
    return node.total
  }
  for (const top of tree.childrenOf(null)) add(top, 0)
  return nodes
}

function isInPlan({ status }: Act): boolean {
  return status === 'proposed' || status === 'applied'
}

function unfiledOf(actions: readonly Act[]): PlannedNotes | null {
  const acts = actions.filter((act) => isUnfilingAct(act) && isInPlan(act))
  const own = acts.reduce((sum, act) => sum + noteCountOf(act), 0)
  return own > 0 ? { own, noteIds: acts.flatMap(({ payload }) => noteIdsOf(payload)) } : null
}

export function noteCountOf({ facts }: Pick<Act, 'facts'>): number {
  return facts.notes ?? 0
}

function noteIdsOf(payload: ActPayload): NoteId[] {
  return listField(payload, 'itemIds').map((id) => idFrom(id))
}

function fendleField(payload: ActPayload, field: string): FendleId | null {
  const id = textField(payload, field)
  return id === null ? null : idFrom(id)
}

type PlanTotals = { families: number; fendles: number; notes: number }

/** `families` counts the top-level fendles that contain others, `fendles` all remaining ones. */
export function planTotals({ nodes }: PlanTree): PlanTotals {
  const tops = nodes.filter(({ level }) => level === 0)
  const families = tops.filter(({ childIds }) => childIds.length > 0).length
  const notes = tops.reduce((sum, { total }) => sum + total, 0)
  return { families, fendles: nodes.length - families, notes }
}
