import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import type { Fendle } from '@fendles/app/parts/fendles/fendleReads'
import type { PinEntry } from '@fendles/client/reads/fendles/pins'
import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { resolveDisplayTitle } from '@fendles/core/note-titles/displayTitle'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'

export type PinnedCardView = {
  kind: PinEntry['kind']
  id: string
  title: string
  /** The top-level fendle's colour. Null if it has none, or if the note is on no fendle. */
  pigment: FendlePigment | null
  label: string
}

export function pinnedCardView(pin: PinEntry, tree: FendleTree<Fendle>): PinnedCardView {
  const pigment = pin.rootFendleId === null ? null : fendlePigment(tree, pin.rootFendleId)
  if (pin.kind === 'fendle') {
    const { fendleId, name } = pin
    return { kind: 'fendle', id: fendleId, title: name, pigment, label: `Pinned fendle, ${name}` }
  }
  const title = resolveDisplayTitle(pin).text
  const inFendle = pin.fendleName === null ? '' : `, in ${pin.fendleName}`
  return { kind: 'note', id: pin.noteId, title, pigment, label: `Pinned note, ${title}${inFendle}` }
}
