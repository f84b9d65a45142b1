import { openPage } from './openPage'

type Match = {
  find?: string
  /** The card that contains the match. */
  card?: 'recording'
}

export function openNote(id: string, { find, card }: Match = {}): void {
  openPage({
    pathname: '/note/[id]',
    params: { id, ...(find && { find }), ...(card && { card }) },
  })
}
