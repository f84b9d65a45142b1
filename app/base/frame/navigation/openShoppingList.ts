import { router } from 'expo-router'

export function openShoppingList(): void {
  router.push('/shopping')
}
