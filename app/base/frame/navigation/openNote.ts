import { openPage } from './openPage'

type Match = {
  /** The search query that led to the note. The note opens at the first match. */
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
