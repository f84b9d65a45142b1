import type { VersionRecord } from '../reader/loadRecipe'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { ChangeTarget, PersonalChange, RecipeVersion } from '../records/recordContents'
import { CARRY_WORDING } from './carryWording'
import { linesOf } from './recipeLines'

/**
 * Adapts a person's change to another version of the recipe. Lines keep their ids between
 * versions, so the change stays on its line unless `lineId` names another. If its line no longer
 * exists, the changed text becomes a new line. Throws if `lineId` or a line to delete doesn't
 * exist.
 */
export function carriedPersonalChange(
  change: PersonalChange,
  { id, content }: VersionRecord,
  lineId?: string,
): PersonalChange {
  return { ...change, sourceRevisionId: id, target: carriedTarget(change.target, content, lineId) }
}

function carriedTarget(
  target: ChangeTarget,
  version: RecipeVersion,
  lineId: string | undefined,
): ChangeTarget {
  if (!('id' in target)) return target
  const id = lineId ?? target.id
  const lineExists = linesOf(version, target.type).some((line) => line.id === id)
  const needsLine = lineId !== undefined || target.value === null
  if (needsLine && !lineExists) throw new RecipeRuleError(CARRY_WORDING.lineGone)
  switch (target.type) {
    case 'ingredient':
      return { ...target, id, value: target.value && { ...target.value, id } }
    case 'step':
      return { ...target, id, value: target.value && { ...target.value, id } }
    case 'equipment':
      return { ...target, id, value: target.value && { ...target.value, id } }
  }
}
