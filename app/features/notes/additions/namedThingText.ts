import { linkNode } from '@fendles/app/parts/notes/addedText'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { type JudgedThing, usableLink } from '@fendles/core/named-things/usableLink'
import type { Inline } from '@fendles/core/note-text/document'
import { lineText } from '@fendles/core/note-text/lineText'
import { plainText } from '@fendles/core/note-text/plainText'
import { textNodes } from '@fendles/core/note-text/textNodes'

/** Separates a thing's name from its author or maker. */
const BY = ' — '

/** The Markdown that "Add to note" inserts. */
export function namedThingText(named: JudgedThing): string {
  return lineText(namedThingLine(named))
}

/** `offered` is the line that the server offered to add, such as "Emma — Jane Austen". */
export function namedThingLine(named: JudgedThing, offered = ''): Inline[] {
  const words = collapseWhitespace(offered)
  const saidAs = collapseWhitespace(plainText(named.saidAs))
  const link = usableLink(named)
  if (!link) return textNodes(words || saidAs)

  const [label = '', ...others] = words.split(BY)
  const creator = others.length > 0 ? others.join(BY) : link.creator
  const name = label || link.title || saidAs || link.url
  return [linkNode(name, link.url), ...textNodes(creator ? BY + creator : '')]
}
