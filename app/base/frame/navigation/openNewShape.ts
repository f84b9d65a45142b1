import { openPage } from './openPage'

/**
 * Opens the Librarian's plan for a new set of fendles. With `putBack`, the page asks whether to restore the previous
 * set.
 */
export function openNewShape(changeSetId: string, { putBack = false } = {}): void {
  const params = { id: changeSetId, ...(putBack && { putBack: '1' }) }
  openPage({ pathname: '/new-shape/[id]', params })
}
