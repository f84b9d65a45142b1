import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/shoppingList'
import { useRead } from '../../base/library/useRead'

/** The shopping list, live. */
export function useShoppingList() {
  return useRead(shoppingListRead(), shoppingListOf)
}
