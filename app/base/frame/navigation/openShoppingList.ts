import { openPageOnce } from './openPage'

export function openShoppingList(): void {
  openPageOnce('/shopping')
}
