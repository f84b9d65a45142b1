import type { NoteId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { noteAddress } from '@fendles/core/links/noteLinks'
import type { Block, Inline, LinkNode, ListItem } from '@fendles/core/note-text/document'
import { serializeMarkdown } from '@fendles/core/note-text/writer'

// Builds Markdown for exported recipes, conversations and everything else that isn't a note.

/** Plain text in which no character counts as Markdown. */
export function plain(text: string): Inline[] {
  return [{ type: 'text', text: collapseWhitespace(text) }]
}

export function linkToNote(id: NoteId, name: string): LinkNode {
  return { type: 'link', href: noteAddress(id), children: plain(name) }
}

export function joined(parts: readonly Inline[][], separator: string): Inline[] {
  return parts.flatMap((part, index) =>
    index === 0 ? part : [{ type: 'text' as const, text: separator }, ...part],
  )
}

export function heading(level: number, text: string): Block {
  return { type: 'heading', level, children: plain(text) }
}

export function paragraph(text: string): Block {
  return { type: 'paragraph', children: plain(text) }
}

export function list(items: readonly Inline[][], { ordered = false } = {}): Block[] {
  return items.length === 0
    ? []
    : [{ type: 'list', ordered, start: 1, items: items.map((children) => listItem(children)) }]
}

function listItem(children: Inline[]): ListItem {
  return { checked: null, children, sublists: [] }
}

export const EMPTY_LINE: Block = { type: 'paragraph', children: [] }

export function markdownOf(blocks: Block[]): string {
  return serializeMarkdown({ blocks })
}
