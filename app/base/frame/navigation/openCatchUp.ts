import { openPage } from './openPage'

/** Opens the page with the Librarian's open suggestions. */
export function openCatchUp(): void {
  openPage('/catch-up')
}
