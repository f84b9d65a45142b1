import { openCook } from '@fendles/app/base/frame/navigation/openCook'
import type { ThingId } from '@fendles/core/ids/recordId'
import { PlayIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { RECIPE_WORDING } from '../recipeWording'

export function cookAction(recipeId: ThingId): HoldMenuAction {
  return { label: RECIPE_WORDING.cook, glyph: PlayIcon, onPress: () => openCook(recipeId) }
}
