import { changeWithMessage } from '@fendles/app/base/frame/changeWithMessage'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { succeedsOrShowsError } from '@fendles/app/base/frame/succeedsOrShowsError'
import { useClient } from '@fendles/app/base/library/useClient'
import { openLink } from '@fendles/app/base/links/openLink'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { phoneLocale } from '@fendles/app/base/platform/phoneLocale'
import { canShare, shareLink } from '@fendles/app/base/platform/share-sheet/shareLink'
import type { RowActions } from '@fendles/app/parts/lists/RowWithActions'
import { cookAction } from '@fendles/app/parts/recipes/cook/cookAction'
import { markMade } from '@fendles/app/parts/recipes/markMade'
import { openRecipe } from '@fendles/app/parts/recipes/openRecipe'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { useRecipeUnits } from '@fendles/app/parts/recipes/shown/useRecipeUnits'
import { startRecipeReading } from '@fendles/app/parts/recipes/startRecipeReading'
import { typeInRecipe } from '@fendles/app/parts/recipes/typeInRecipe'
import { SHOPPING_WORDING } from '@fendles/app/parts/shopping/shoppingWording'
import { nameInList } from '@fendles/app/parts/things/list/nameInList'
import { attributesOf } from '@fendles/app/parts/things/list/thingFields'
import type { ThingInList } from '@fendles/app/parts/things/list/thingInList'
import { deleteThingWithUndo } from '@fendles/app/parts/things/thingChanges'
import { safeLink } from '@fendles/app/parts/things/thingUrl'
import { readOnce } from '@fendles/client/reads/makeRead'
import { recipeOfRow, recipesRead } from '@fendles/client/reads/recipes/recipesRead'
import { removeNamedThing, undoRemoveNamedThing } from '@fendles/client/writes/things/namedThings'
import type { ThingId } from '@fendles/core/ids/recordId'
import { loadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { failure } from '@fendles/core/wording/failure'
import {
  CartIcon,
  CheckIcon,
  DeleteIcon,
  EditIcon,
  FendlesIcon,
  NotesKindIcon,
  OpenLinkIcon,
  ShareIcon,
  SyncIcon,
  UndoIcon,
} from '@fendles/design/glyphs/icons'
import type { HoldMenuAction } from '@fendles/design/menus/holdMenuActions'
import { recipeShareText } from '../page/recipeAsText'
import { recipePageModel } from '../page/recipePageModel'
import { timesMade } from './recipeFields'

type SavedRecipe = Extract<ThingInList, { noteId?: undefined }>
/** A recipe that is still being read from its note, or couldn't be read. */
type PendingRecipe = Exclude<ThingInList, SavedRecipe>

export function useRecipeActions({ onFile }: { onFile(recipeId: ThingId): void }) {
  const client = useClient()
  const isAiOff = useAiConsent() === 'off'
  const { units } = useRecipeUnits()
  const { menu } = RECIPE_WORDING

  function savedActions(recipe: SavedRecipe): HoldMenuAction[][] {
    const { id: thingId } = recipe
    const isMade = timesMade(recipe) > 0
    const link = safeLink(attributesOf(recipe, 'recipe').sourceUrl)
    const toggleMade = {
      label: isMade ? RECIPE_WORDING.notMade : RECIPE_WORDING.madeIt,
      glyph: isMade ? UndoIcon : CheckIcon,
      onPress: () => void markMade(client, thingId, { isMade: !isMade }),
    }
    const file = { label: menu.addToFendle, glyph: FendlesIcon, onPress: () => onFile(thingId) }
    const share = {
      label: menu.share,
      glyph: ShareIcon,
      onPress: () =>
        void succeedsOrShowsError(shareRecipe(recipe, link), RECIPE_WORDING.shareFailed),
    }
    const open = {
      label: menu.openOriginal,
      glyph: OpenLinkIcon,
      onPress: () => void (link && openLink(link)),
    }
    const remove = () => void deleteThingWithUndo(client, { thingId, name: nameOf(recipe) })
    const buy = {
      label: SHOPPING_WORDING.addToShoppingList,
      glyph: CartIcon,
      onPress: () => openRecipe(thingId, 'shopping'),
    }
    return [
      [cookAction(thingId), buy, toggleMade],
      [file, ...(canShare ? [share] : []), ...(link ? [open] : [])],
      [deletion(remove)],
    ]
  }

  async function shareRecipe(recipe: SavedRecipe, link: string | null): Promise<void> {
    const [row] = await readOnce(client.db, recipesRead([recipe.id]))
    const loaded = row && loadedRecipe(recipeOfRow(row))
    const name = nameOf(recipe)
    const options = { units: units ?? 'metric', locale: phoneLocale(), chosen: null } as const
    const text =
      loaded && isShown(loaded) && recipeShareText(name, recipePageModel(loaded, options))
    await shareLink(link, text || name)
  }

  function pendingActions(recipe: PendingRecipe): HoldMenuAction[][] {
    const { id, noteId, hasReadingFailed } = recipe
    const tryAgain = {
      label: RECIPE_WORDING.tryAgain,
      glyph: SyncIcon,
      onPress: () => void startRecipeReading(client, noteId, recipe),
    }
    const typeIn = {
      label: RECIPE_WORDING.typeItIn,
      glyph: EditIcon,
      onPress: () => void typeInRecipe(client, { noteId, name: recipe.name, namedThingId: id }),
    }
    const open = {
      label: RECIPE_WORDING.openNote,
      glyph: NotesKindIcon,
      onPress: () => openNote(noteId),
    }
    const remove = () =>
      void changeWithMessage({
        change: () => client.write(removeNamedThing, id),
        undo: (change) => client.write(undoRemoveNamedThing, change),
        did: 'Removed from its note',
        failed: failure({ verb: 'remove', object: 'that' }),
      })
    const retryActions = hasReadingFailed ? [...(isAiOff ? [] : [tryAgain]), typeIn] : []
    return [[...retryActions, open], [deletion(remove)]]
  }

  return (recipe: ThingInList): RowActions => ({
    label: nameOf(recipe),
    menu: () => (recipe.noteId === undefined ? savedActions(recipe) : pendingActions(recipe)),
  })
}

const nameOf = (recipe: ThingInList) => nameInList(recipe, 'recipe')

function deletion(onPress: () => void): HoldMenuAction {
  return { label: RECIPE_WORDING.menu.delete, glyph: DeleteIcon, destructive: true, onPress }
}
