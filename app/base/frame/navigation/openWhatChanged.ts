import { openPage } from './openPage'

/** Opens the list of everything the Librarian has changed. */
export function openWhatChanged(): void {
  openPage({ pathname: '/settings/librarian', params: { show: 'changes' } })
}
