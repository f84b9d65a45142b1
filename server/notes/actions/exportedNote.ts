import { fileLink, hasFile } from '@fendles/core/files/fileLinks'
import type { Block, Inline, ListBlock, NoteDocument } from '@fendles/core/note-text/document'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { isNotEmptyParagraph } from '@fendles/core/note-text/separators'
import { serializeBlocksDetailed } from '@fendles/core/note-text/writer'
import { at } from '@fendles/core/values/at'

/** A file that lies beside the text, at a path from there. */
type ExportedFile = { id: string; name: string; path: string; isPicture: boolean }

// Markdown has neither mark, but every editor takes the tags. While the text is written, characters
// stand for them that nobody types: the writer would keep a tag from being one.
const TAGS = { underline: ['\uE0F0', '\uE0F1'], highlight: ['\uE0F2', '\uE0F3'] } as const
const TAG_OF: Record<string, string> = {
  '\uE0F0': '<u>',
  '\uE0F1': '</u>',
  '\uE0F2': '<mark>',
  '\uE0F3': '</mark>',
}

/** A note's text as any other Markdown editor reads it, with its files where they lie now. */
export function exportedNote({
  title,
  content,
  files,
}: {
  title: string | null
  content: string
  files: readonly ExportedFile[]
}): string {
  const document = plainDocument(parseMarkdown(content))
  if (title?.trim()) {
    const heading = { type: 'heading' as const, level: 1, children: textOf(title.trim()) }
    document.blocks.unshift(heading, { type: 'paragraph', children: [] })
  }
  const text = writtenLines(document)
    .join('\n')
    .replace(/[\uE0F0-\uE0F3]/g, (sign) => TAG_OF[sign] ?? '')
  const isShown = ({ id }: ExportedFile) => hasFile(text, id)
  const others = files.filter((file) => !isShown(file)).map(linkTo)
  const withPaths = files.reduce(
    (written, { id, path }) => written.replaceAll(fileLink(id), pathAddress(path)),
    text,
  )
  return `${[withPaths.trimEnd(), ...others].join('\n\n')}\n`
}

/** Other editors run lines together that don't end in two spaces. */
function writtenLines({ blocks }: NoteDocument): string[] {
  const { lines, ranges } = serializeBlocksDetailed(blocks)
  // Keyboards leave a space behind the last word of a line, which our own reader keeps.
  const written = lines.map((line) => line.replace(/(?:&#32;)+$/, ''))
  const hasWords = (line: number) => written[line] !== '' && written[line] !== '>'
  blocks.forEach((block, index) => {
    const { from, to } = at(ranges, index)
    const goesOn = isNotEmptyParagraph(block) && isNotEmptyParagraph(blocks[index + 1])
    const end = goesOn ? to : to - 1
    if (!goesOn && block.type !== 'quote') return
    for (let line = from; line < end; line++) {
      if (hasWords(line) && hasWords(line + 1)) written[line] += '  '
    }
  })
  return written
}

function linkTo({ name, path, isPicture }: ExportedFile): string {
  const label = name.replace(/[\\[\]]/g, '\\$&')
  return `${isPicture ? '!' : ''}[${label}](${pathAddress(path)})`
}

function pathAddress(path: string): string {
  const encoded = path.split('/').map(encodeURIComponent).join('/')
  return encoded.replace(/[()]/g, (sign) => (sign === '(' ? '%28' : '%29'))
}

function textOf(text: string): Inline[] {
  return [{ type: 'text', text }]
}

function plainDocument({ blocks }: NoteDocument): NoteDocument {
  return { blocks: blocks.map(plainBlock) }
}

function plainBlock(block: Block): Block {
  switch (block.type) {
    case 'paragraph':
    case 'heading':
      return { ...block, children: plainLine(block.children) }
    case 'list':
      return plainList(block)
    case 'quote':
      return { ...block, lines: block.lines.map(plainLine) }
    case 'table': {
      const { header, rows } = block
      return {
        ...block,
        header: header.map(plainLine),
        rows: rows.map((row) => row.map(plainLine)),
      }
    }
    case 'code':
      return block
    case 'raw':
      return { ...block, source: plainSource(block.source) }
  }
}

/** Notes show tags as they were typed. Elsewhere these would be hidden, or run. */
function plainSource(source: string): string {
  return source
    .replace(/\[([^\]]*)\]\(fendles:\/\/note\/[^)]*\)/g, '$1')
    .replace(/(`+)[^`]+\1|(?<!\\)<(?=[a-z/!?])(?!https?:|mailto:)/gi, (found) =>
      found === '<' ? '\\<' : found,
    )
}

function plainList(list: ListBlock): ListBlock {
  const items = list.items.map(({ checked, children, sublists }) => ({
    checked,
    children: plainLine(children),
    sublists: sublists.map(plainList),
  }))
  return { ...list, items }
}

function plainLine(nodes: readonly Inline[]): Inline[] {
  return nodes.flatMap((node): Inline[] => {
    if (!('children' in node)) return [node]
    const children = plainLine(node.children)
    // Other notes are not in the archive.
    if (node.type === 'link' && node.href.startsWith('fendles://note/')) return children
    if (node.type !== 'underline' && node.type !== 'highlight') return [{ ...node, children }]
    const [open, close] = TAGS[node.type]
    return [...textOf(open), ...children, ...textOf(close)]
  })
}
