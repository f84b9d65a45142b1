import type { FendleId } from '../ids/recordId'
import { FENDLE_DESCRIPTION_MAX_LENGTH, NAME_MAX_LENGTH } from '../limits/limits'
import { fendleLevelsProblem } from './fendleLevels'
import { foldFendleName } from './fendleNames'
import { isInboxFendle } from './inboxFendle'

export type RuleFendle = { id: FendleId; parentId: FendleId | null; name: string }

export const FENDLE_GONE_PROBLEM = 'That fendle is no longer in your library.'

// The exported functions return a sentence that says why a change isn't allowed, or null if it is allowed.

export function fendleFilingProblem(fendle: RuleFendle): string | null {
  return isInboxFendle(fendle) ? 'Only notes that fit no other fendle go to the Inbox.' : null
}

export function fendleCreateProblem(input: {
  name: string
  parentId: string | null
  parent: RuleFendle | null
  siblings: readonly RuleFendle[]
  /** The level that the new fendle would be on. The top level is 1. */
  levels: number
}): string | null {
  const { name, parentId, parent, siblings, levels } = input
  if (parentId !== null && parent === null) return FENDLE_GONE_PROBLEM
  if (parent && isInboxFendle(parent)) return 'The Inbox can’t hold other fendles.'
  return fendleLevelsProblem(levels) ?? nameProblem(name, siblings)
}

export function fendleRenameProblem(input: {
  fendle: RuleFendle | null
  name: string
  siblings: readonly RuleFendle[]
}): string | null {
  const { fendle, name, siblings } = input
  if (fendle === null) return FENDLE_GONE_PROBLEM
  if (isInboxFendle(fendle)) return 'The Inbox keeps its name.'
  return nameProblem(name, othersThan(fendle, siblings))
}

export function fendleDescribeProblem(input: {
  fendle: RuleFendle | null
  description: string | null
}): string | null {
  if (input.fendle === null) return FENDLE_GONE_PROBLEM
  if ((input.description ?? '').length > FENDLE_DESCRIPTION_MAX_LENGTH) {
    return `A description can have up to ${FENDLE_DESCRIPTION_MAX_LENGTH} characters.`
  }
  return null
}

export function fendleMoveProblem(input: {
  fendle: RuleFendle | null
  newParentId: string | null
  newParent: RuleFendle | null
  newParentIsInsideFendle: boolean
  siblings: readonly RuleFendle[]
  /** How many levels deep the moved fendle and its sub-fendles would reach. */
  levels: number
}): string | null {
  const { fendle, newParentId, newParent, newParentIsInsideFendle, siblings, levels } = input
  if (fendle === null || (newParentId !== null && newParent === null)) return FENDLE_GONE_PROBLEM
  // Reordering among the same siblings can't cause a new name conflict.
  if (newParentId === fendle.parentId) return null
  if (isInboxFendle(fendle)) return 'The Inbox stays at the top level.'
  if (newParent && isInboxFendle(newParent)) return 'The Inbox can’t hold other fendles.'
  if (newParentId === fendle.id || newParentIsInsideFendle) {
    return 'A fendle can’t go inside itself.'
  }
  return fendleLevelsProblem(levels) ?? nameProblem(fendle.name, othersThan(fendle, siblings))
}

function nameProblem(name: string, siblings: readonly RuleFendle[]): string | null {
  const trimmed = name.trim()
  if (trimmed === '') return 'Give the fendle a name.'
  if (trimmed.length > NAME_MAX_LENGTH) {
    return `A fendle’s name can have up to ${NAME_MAX_LENGTH} characters.`
  }
  const folded = foldFendleName(name)
  const twin = siblings.find((sibling) => foldFendleName(sibling.name) === folded)
  return twin ? `There is already a fendle named ${twin.name.trim()} here.` : null
}

function othersThan(fendle: RuleFendle, siblings: readonly RuleFendle[]): RuleFendle[] {
  return siblings.filter(({ id }) => id !== fendle.id)
}
