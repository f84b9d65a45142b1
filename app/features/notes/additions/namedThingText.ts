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
  const saidAs = collapseWhitespace(plainText(named.saidAs))
  const link = usableLink(named)
  if (!link) return textNodes(collapseWhitespace(offered) || saidAs)

  const { name, creator } = splitCreator(offered)
  const label = name || link.title || saidAs || link.url
  const by = creator || link.creator
  return [linkNode(label, link.url), ...textNodes(by ? BY + by : '')]
}

export function splitCreator(offered: string): { name: string; creator: string } {
  const [name = '', ...creator] = collapseWhitespace(offered).split(BY)
  return { name, creator: creator.join(BY) }
}
