import type { RestoreFendleConflictCode } from '../wire/restoreFendle'
import { fendleLevelsProblem } from './fendleLevels'
import { foldFendleName } from './fendleNames'
import type { RuleFendle } from './fendleRules'

type StoredFendle = RuleFendle & { deletedAt: string | null }

type PutBack = {
  /** The deleted fendle; null when nothing is left of it. */
  fendle: StoredFendle | null
  /** What it lay in. */
  parent: StoredFendle | null
  /** The fendles that its deletion moved up. */
  children: readonly StoredFendle[]
  /** The live fendles that it comes to lie beside. */
  siblings: readonly RuleFendle[]
  /** How many fendles would lie in each other. */
  levels: number
}

/** What keeps a deleted fendle from coming back as it was. */
export function putBackConflict(input: PutBack): RestoreFendleConflictCode | null {
  const { fendle, parent, children, siblings, levels } = input
  if (fendle === null) return 'fendle-gone'
  if (fendle.deletedAt === null) return 'fendle-back'
  if (fendle.parentId !== null && parent?.deletedAt !== null) return 'parent-gone'
  const isWhereItWent = (child: StoredFendle) =>
    child.deletedAt === null && child.parentId === fendle.parentId
  if (!children.every(isWhereItWent)) return 'child-moved'
  if (fendleLevelsProblem(levels)) return 'too-deep'

  // A fendle may hold one of its own name, which goes back into it.
  const movesBack = new Set(children.map(({ id }) => id))
  const name = foldFendleName(fendle.name)
  const isNameTaken = siblings.some(
    (other) => !movesBack.has(other.id) && foldFendleName(other.name) === name,
  )
  return isNameTaken ? 'name-taken' : null
}

export const PUT_BACK_CONFLICT_WORDING: Record<RestoreFendleConflictCode, string> = {
  'fendle-back': 'That fendle is already back.',
  'fendle-gone': 'That fendle is gone, not just deleted.',
  'parent-gone': 'The fendle it lived in is deleted too — bring that one back first.',
  'child-moved': 'One of its fendles moved somewhere else since — nothing was put back.',
  'too-deep': 'Too many fendles would lie in each other — move some of them up first.',
  'name-taken': 'Another fendle now has that name — rename one of them first.',
}
