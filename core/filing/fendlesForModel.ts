import { isInboxFendle } from '../fendles/inboxFendle'
import type { FendleId } from '../ids/recordId'
import { collapseWhitespace } from '../ids/textFolding'
import { groupBy } from '../values/groupBy'

// Lists the person's fendles for a language model, and maps its answers back to ids.

export type TreeFendle = {
  id: FendleId
  parentId: FendleId | null
  name: string
  description: string | null
  /** Notes directly on the fendle, weighted: those that the person put there count more. */
  noteCount: number
}

const FENDLE_PATH_SEPARATOR = ' / '
/** The maximum number of fendles shown to a model. */
export const MAX_TREE_NODES = 200
/** With at least this many fendles, branches that don't seem to fit the note can be left out. */
export const BRANCH_PRUNE_TREE_THRESHOLD = 60

type PathRow = { fendle: TreeFendle; path: string }

export function renderTreePaths(fendles: readonly TreeFendle[]): string {
  return pathRows(fendles)
    .filter(({ fendle }) => !isInboxFendle(fendle))
    .map(({ fendle, path }) => {
      const description = collapseWhitespace(fendle.description ?? '')
      return description === '' ? path : `${path} — ${description}`
    })
    .join('\n')
}

/** If two fendles have the same path, the first one counts. */
export function fendleIdsByPath(fendles: readonly TreeFendle[]): Map<string, FendleId> {
  const ids = new Map<string, FendleId>()
  for (const { fendle, path } of pathRows(fendles)) {
    if (!isInboxFendle(fendle) && !ids.has(path)) ids.set(path, fendle.id)
  }
  return ids
}

/** Parents come before their children. Leaves out fendles in a loop, and those whose parent is missing. */
function pathRows(fendles: readonly TreeFendle[]): PathRow[] {
  const inside = groupBy(fendles, ({ parentId }) => parentId)
  const rowsIn = (parent: TreeFendle | null, start: string): PathRow[] =>
    (inside.get(parent?.id ?? null) ?? [])
      .toSorted((a, b) => a.name.localeCompare(b.name) || a.id.localeCompare(b.id))
      .flatMap((fendle) => {
        const path = start + fendle.name
        return [{ fendle, path }, ...rowsIn(fendle, path + FENDLE_PATH_SEPARATOR)]
      })
  return rowsIn(null, '')
}

/** Keeps at most `limit` fendles, from the branches with the most notes. */
export function pruneFendleTree(fendles: readonly TreeFendle[], limit: number): TreeFendle[] {
  if (fendles.length <= limit) return [...fendles]
  const inside = groupBy(fendles, ({ parentId }) => parentId)
  const selected = new Set<TreeFendle>()

  type Branch = { fendle: TreeFendle; branches: Branch[]; noteCount: number }
  const branchesIn = (parentId: FendleId | null): Branch[] =>
    (inside.get(parentId) ?? [])
      .map((fendle) => {
        const branches = branchesIn(fendle.id)
        const within = branches.reduce((total, { noteCount }) => total + noteCount, 0)
        return { fendle, branches, noteCount: fendle.noteCount + within }
      })
      .sort((a, b) => b.noteCount - a.noteCount)
  function select({ fendle, branches }: Branch): void {
    if (selected.size === limit) return
    selected.add(fendle)
    branches.forEach(select)
  }
  branchesIn(null).forEach(select)
  return fendles.filter((fendle) => selected.has(fendle))
}

/** The relevant fendles with their siblings and all fendles above them. */
export function selectRelevantFendleBranches(
  fendles: readonly TreeFendle[],
  relevantIds: readonly FendleId[],
): TreeFendle[] {
  const byId = new Map(fendles.map((fendle) => [fendle.id, fendle]))
  const above = new Set<TreeFendle>()
  const parentsOfRelevant = new Set<string | null>()
  for (const id of relevantIds) {
    let fendle = byId.get(id)
    if (fendle) parentsOfRelevant.add(fendle.parentId)
    while (fendle && !above.has(fendle)) {
      above.add(fendle)
      fendle = fendle.parentId === null ? undefined : byId.get(fendle.parentId)
    }
  }
  return fendles.filter((fendle) => above.has(fendle) || parentsOfRelevant.has(fendle.parentId))
}

/** Removes the paths of parents, because a note on a fendle needn't also be on its parent. */
export function dropAncestorPaths(paths: readonly string[]): string[] {
  return [...new Set(paths)].filter(
    (path) => !paths.some((other) => other.startsWith(path + FENDLE_PATH_SEPARATOR)),
  )
}
