import type { RestoreFendleConflictCode } from '../wire/restoreFendle'
import { fendleLevelsProblem } from './fendleLevels'
import { foldFendleName } from './fendleNames'
import type { RuleFendle } from './fendleRules'

type StoredFendle = RuleFendle & { deletedAt: string | null }

type RestoreInput = {
  /** Null if it was removed for good. */
  fendle: StoredFendle | null
  parent: StoredFendle | null
  /** The former children, which the deletion moved up. */
  children: readonly StoredFendle[]
  siblings: readonly RuleFendle[]
  /** How many levels deep the restored fendle and its children would reach. */
  levels: number
}

export function fendleRestoreConflict(input: RestoreInput): RestoreFendleConflictCode | null {
  const { fendle, parent, children, siblings, levels } = input
  if (fendle === null) return 'fendle-gone'
  if (fendle.deletedAt === null) return 'fendle-back'
  if (fendle.parentId !== null && parent?.deletedAt !== null) return 'parent-gone'
  const isStillThere = (child: StoredFendle) =>
    child.deletedAt === null && child.parentId === fendle.parentId
  if (!children.every(isStillThere)) return 'child-moved'
  if (fendleLevelsProblem(levels)) return 'too-deep'

  // A child with the same name isn't a conflict, because it moves back into the fendle.
  const movesBack = new Set(children.map(({ id }) => id))
  const name = foldFendleName(fendle.name)
  const isNameTaken = siblings.some(
    (other) => !movesBack.has(other.id) && foldFendleName(other.name) === name,
  )
  return isNameTaken ? 'name-taken' : null
}

export const RESTORE_CONFLICT_WORDING: Record<RestoreFendleConflictCode, string> = {
  'fendle-back': 'That fendle is already back.',
  'fendle-gone': 'That fendle is gone, not just deleted.',
  'parent-gone': 'The fendle it lived in is deleted too — bring that one back first.',
  'child-moved': 'One of its fendles moved somewhere else since — nothing was put back.',
  'too-deep': 'Fendles would be nested too deeply — move some of them up first.',
  'name-taken': 'Another fendle now has that name — rename one of them first.',
}
