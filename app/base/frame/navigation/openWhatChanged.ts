import { openPage } from './openPage'

/** Opens the list of recent changes by the Librarian. */
export function openWhatChanged(): void {
  openPage({ pathname: '/settings/librarian', params: { show: 'changes' } })
}
