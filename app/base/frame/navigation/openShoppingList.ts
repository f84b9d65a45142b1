import { openPage } from './openPage'

export function openShoppingList(): void {
  openPage('/shopping')
}
