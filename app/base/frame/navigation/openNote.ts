import { openPage } from './openPage'

type Spot = {
  /** Text to find in the note. */
  find?: string
  /** The card that contains the match. */
  card?: 'recording'
}

/** Opens a note and scrolls to what was searched for. */
export function openNote(id: string, { find, card }: Spot = {}): void {
  openPage({
    pathname: '/note/[id]',
    params: { id, ...(find && { find }), ...(card && { card }) },
  })
}
