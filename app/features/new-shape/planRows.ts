import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import type { OldFendleRow, OldFendlesEstimate } from '@fendles/core/librarian/oldFendlesEstimate'
import type { FailureLine, PlanState } from '@fendles/core/librarian/planState'
import type { PlanNode, PlannedNotes, PlanTree } from '@fendles/core/librarian/planTree'
import { newShape } from '@fendles/core/wording/newShape'

// The keys of groups that can be unfolded like a fendle.
export const UNFILED_KEY = 'unfiled'
const OLD_KEY = 'old'

/** The maximum number of notes shown per fendle. Once the plan is applied, the fendle's page shows all of them. */
const MAX_NOTES = 200

export type PlanRow =
  | { kind: 'fendle'; key: string; node: PlanNode; isOpen: boolean }
  /** The notes directly on a fendle that also has children. */
  | { kind: 'own'; key: string; node: PlanNode; isOpen: boolean }
  | { kind: 'note'; key: string; level: number; noteId: NoteId }
  | { kind: 'text'; key: string; text: string }
  | { kind: 'section'; key: string; title: string }
  /** The notes that don't fit anywhere. */
  | { kind: 'unfiled'; key: string; count: number; isOpen: boolean }
  | { kind: 'old_fendles'; key: string; title: string; isOpen: boolean }
  | { kind: 'old_fendle'; key: string; row: OldFendleRow }
  | { kind: 'failure'; key: string; line: FailureLine }

type Expansion = {
  /** Fendles whose children are hidden. */
  folded: ReadonlySet<string>
  /** Fendles whose notes are shown, and open groups. */
  opened: ReadonlySet<string>
}

type Page = Expansion & {
  state: PlanState
  tree: PlanTree
  /** How the plan changes the existing fendles. Null if that couldn't be computed. */
  old: OldFendlesEstimate | null | 'pending'
}

export function planRows({ state, tree, old, ...expansion }: Page): PlanRow[] {
  switch (state.kind) {
    case 'open':
      return [
        ...fendleRows(tree, expansion),
        ...unfiledRows(tree, expansion),
        ...oldRows(old, expansion),
      ]
    case 'applying':
      return [...fendleRows(tree, expansion), ...unfiledRows(tree, expansion)]
    case 'applied':
      return [
        ...failureRows('Not put back', state.undoFailures),
        ...failureRows('Not done', state.buildFailures),
        ...failureRows('Not removed', state.removeFailures),
        ...usedFendleRows(tree),
        ...unfiledRows(tree, expansion),
      ]
    case 'undoing':
      return usedFendleRows(tree)
    case 'partial':
      return [
        ...failureRows('Not done', state.buildFailures),
        ...failureRows('Not removed', state.removeFailures),
      ]
    default:
      return []
  }
}

/** After the plan has been applied, a fendle's row opens the fendle's page, so its notes aren't listed below it. */
function usedFendleRows(tree: PlanTree): PlanRow[] {
  return fendleRows(tree, NOTHING_OPEN).filter(({ kind }) => kind !== 'own')
}

const NOTHING_OPEN: Expansion = { folded: new Set(), opened: new Set() }

function fendleRows({ nodes }: PlanTree, { folded, opened }: Expansion): PlanRow[] {
  const hidden = new Set<FendleId>()
  const rows = nodes.flatMap((node): PlanRow[] => {
    const { id, childIds, own, level } = node
    if (hidden.has(id) || folded.has(id)) for (const child of childIds) hidden.add(child)
    if (hidden.has(id)) return []
    const isOpen = opened.has(id)
    const notes = isOpen ? noteRows(node, { key: id, level }) : []
    if (childIds.length === 0) return [{ kind: 'fendle', key: id, node, isOpen }, ...notes]
    const fendle: PlanRow = { kind: 'fendle', key: id, node, isOpen: !folded.has(id) }
    if (folded.has(id) || own === 0) return [fendle]
    return [fendle, { kind: 'own', key: `${id} own`, node, isOpen }, ...notes]
  })
  return rows.length > 0 ? [section(newShape.sectionNew), ...rows] : []
}

function unfiledRows({ unfiled }: PlanTree, { opened }: Expansion): PlanRow[] {
  if (!unfiled) return []
  const isOpen = opened.has(UNFILED_KEY)
  return [
    { kind: 'unfiled', key: UNFILED_KEY, count: unfiled.own, isOpen },
    ...(isOpen ? noteRows(unfiled, { key: UNFILED_KEY, level: 0 }) : []),
  ]
}

function oldRows(old: Page['old'], { opened }: Expansion): PlanRow[] {
  if (old === 'pending' || old?.touched === 0) return []
  const isOpen = old !== null && opened.has(OLD_KEY)
  const title = old ? newShape.oldTitle(old.touched, old.removed) : newShape.oldTitleUnknown
  const rows = isOpen ? old.rows : []
  return [
    section(newShape.sectionOld),
    { kind: 'old_fendles', key: OLD_KEY, title, isOpen },
    ...rows.map((row): PlanRow => ({ kind: 'old_fendle', key: `old ${row.id}`, row })),
    { kind: 'text', key: 'old note', text: newShape.prose.oldNote },
  ]
}

function failureRows(title: string, lines: readonly FailureLine[]): PlanRow[] {
  if (lines.length === 0) return []
  return [
    section(title),
    ...lines.map((line): PlanRow => ({ kind: 'failure', key: `failed ${line.actionId}`, line })),
  ]
}

const section = (title: string): PlanRow => ({ kind: 'section', key: `section ${title}`, title })

function noteRows(
  { noteIds, own }: PlannedNotes,
  { key, level }: { key: string; level: number },
): PlanRow[] {
  const shown = noteIds.slice(0, MAX_NOTES)
  const more = own - shown.length
  return [
    ...shown.map((noteId): PlanRow => ({ kind: 'note', key: `${key} ${noteId}`, level, noteId })),
    ...(more > 0
      ? [{ kind: 'text', key: `${key} more`, text: newShape.moreNotes(more) } as const]
      : []),
  ]
}
