import { cookAction } from '@fendles/app/parts/recipes/cook/cookAction'
import { markMade } from '@fendles/app/parts/recipes/markMade'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { CheckIcon, SyncIcon, UndoIcon } from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import type { MenuAction } from '../things/thingActions'
import { thingCardMenu } from '../things/thingCardMenu'
import type { ThingView } from '../things/thingView'
import type { RecipeOnCard } from './recipeRow'

type Actions = {
  client: LibraryClient
  onAction(action: MenuAction, view: ThingView): void
  onTryAgain(): void
}

export function recipeMenu(row: RecipeOnCard, actions: Actions): HoldMenuAction[][] {
  const { view, state, canTryAgain } = row
  const ofNote: MenuAction[] = [
    ...(state === 'ready' ? (['add'] as const) : []),
    ...(state === 'ready' && view.url ? (['copy'] as const) : []),
    ...(view.range ? (['show'] as const) : []),
    'remove',
  ]
  const tryAgain = { label: RECIPE_WORDING.tryAgain, glyph: SyncIcon, onPress: actions.onTryAgain }
  return [
    [...savedActions(row, actions.client), ...(canTryAgain ? [tryAgain] : [])],
    ...thingCardMenu(view, ofNote, actions.onAction),
  ]
}

function savedActions({ view, isMade }: RecipeOnCard, client: LibraryClient): HoldMenuAction[] {
  const { saved } = view.thing
  if (!saved) return []
  return [
    cookAction(saved.thingId),
    {
      label: isMade ? RECIPE_WORDING.notMade : RECIPE_WORDING.madeIt,
      glyph: isMade ? UndoIcon : CheckIcon,
      onPress: () => void markMade(client, [saved.thingId], { isMade: !isMade }),
    },
  ]
}
