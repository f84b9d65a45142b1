import { openPage } from './openPage'

/** Goes to the new fendles that the Librarian planned. With `putBack` it asks there to put all back. */
export function openNewShape(changeSetId: string, { putBack = false } = {}): void {
  const params = { id: changeSetId, ...(putBack && { putBack: '1' }) }
  openPage({ pathname: '/new-shape/[id]', params })
}
