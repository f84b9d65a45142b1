// Nothing uses this yet.

import type { Inline } from '../document'
import { mayContainAddress, withAddressesAsLinks } from '../lines/bareAddresses'
import { lineWritesBack, linksOnceWritten } from '../lines/lineWriter'
import { demoteMarks } from '../marks/markNodes'
import { mayContainMarks } from '../marks/markSpans'
import { someText } from '../someInline'
import { inlinesEqual, normalizeInlines } from '../tidyInlines'
import { linkTypedAddresses } from './typedAddresses'
import { convertTypedMarkers } from './typedMarkers'

/**
 * Turns typed "++" and "==" into underlines and highlights. Text and links stay the same. If the
 * result would change when written as Markdown and parsed again, the characters stay plain text.
 */
export function promoteMarks(nodes: readonly Inline[]): Inline[] {
  const line = normalizeInlines(nodes)
  if (!someText(line, mayContainMarks)) return line
  const containsAddress = someText(line, mayContainAddress)
  const linked = containsAddress ? linkTypedAddresses(line) : line
  const typed = linked === line || lineWritesBack(linked) ? linked : line
  const links = containsAddress ? linksOnceWritten(typed) : []

  const isSound = (marked: Inline[]) =>
    !inlinesEqual(marked, typed) &&
    inlinesEqual(demoteMarks(marked), demoteMarks(typed)) &&
    (lineWritesBack(marked) || lineWritesBack(withAddressesAsLinks(marked))) &&
    (!containsAddress || haveSameItems(linksOnceWritten(marked), links))

  // A "==" in an address can be part of it or end a highlight, so both are tried.
  const markedInAddresses = convertTypedMarkers(typed, { inAddresses: true })
  if (isSound(markedInAddresses)) return markedInAddresses
  const markedAroundAddresses = convertTypedMarkers(typed, { inAddresses: false })
  return isSound(markedAroundAddresses) ? markedAroundAddresses : line
}

function haveSameItems(a: readonly string[], b: readonly string[]): boolean {
  return a.length === b.length && a.every((item, index) => item === b[index])
}
