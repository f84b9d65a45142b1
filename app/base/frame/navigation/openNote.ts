import { openPage } from './openPage'

type Spot = {
  /** Words of the note. */
  find?: string
  /** The card that has what was looked for. */
  card?: 'recording'
}

/** Goes to the page of a note, and there to what was looked for. */
export function openNote(id: string, { find, card }: Spot = {}): void {
  openPage({
    pathname: '/note/[id]',
    params: { id, ...(find && { find }), ...(card && { card }) },
  })
}
