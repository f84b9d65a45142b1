import { shoppingListOf, shoppingListRead } from '@fendles/client/reads/recipes/shoppingList'
import { useRead } from '../../base/library/useRead'

export function useShoppingList() {
  return useRead(shoppingListRead(), shoppingListOf)
}
