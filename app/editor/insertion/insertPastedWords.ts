import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import * as Y from 'yjs'
import type { PhoneNoteLink } from '../link/PhoneNoteLink'
import { insertNoteFragment } from './noteFiles'
import { renderPastedNoteFragment } from './renderPastedNoteFragment'

type Paste = Extract<PageMessage, { type: 'paste' }>
type Link = Pick<PhoneNoteLink, 'body' | 'document' | 'edit'>

/**
 * Puts the words of a paste where they were pasted. Its pictures stand among the note's files, and
 * here only with their captions. Gives the place behind the words, or null where there are none.
 */
export function insertPastedWords(link: Link, { place, fragment }: Paste): number | null {
  if (!fragment.hasContent) return null
  const position = Y.createRelativePositionFromJSON(place)
  const found = Y.createAbsolutePositionFromRelativePosition(position, link.document)
  const words = renderPastedNoteFragment(fragment, [])
  const { from, to, insert } = insertNoteFragment(link.body, found?.index ?? 0, words)
  return link.edit([{ from, to, insert }]) ? from + insert.length : null
}
