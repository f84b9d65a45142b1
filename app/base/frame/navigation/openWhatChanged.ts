import { router } from 'expo-router'

/** Goes to the list of all that the Librarian has changed. */
export function openWhatChanged(): void {
  router.push({ pathname: '/settings/librarian', params: { show: 'changes' } })
}
