import type { VersionRecord } from '../reader/loadRecipe'
import { RecipeRuleError } from '../records/recipeRuleError'
import type { ChangeTarget, PersonalChange, RecipeVersion } from '../records/recordContents'
import { CARRY_WORDING } from './carryWording'
import { linesOf } from './recipeLines'

/**
 * Adapts a person's change to another version of the recipe. The change applies to the line with
 * the same id, or to `lineId`.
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
  // Without `lineId`, an edited line that this version doesn't have is added as a new line.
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
