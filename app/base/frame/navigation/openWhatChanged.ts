import { openPage } from './openPage'

/** Goes to the list of all that the Librarian has changed. */
export function openWhatChanged(): void {
  openPage({ pathname: '/settings/librarian', params: { show: 'changes' } })
}
