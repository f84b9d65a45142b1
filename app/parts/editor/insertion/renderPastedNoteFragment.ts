import type { PastedFragment } from '@fendles/core/editor-messages/pageMessages'
import type { Block, Inline } from '@fendles/core/note-text/document'
import { mapLines } from '@fendles/core/note-text/mapLines'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { fileBlock, fileNode, type SavedFile } from './noteFiles'

type Fragment = Pick<PastedFragment, 'markdown' | 'images'>
type Placeholder = PastedFragment['images'][number]

/**
 * Returns the pasted Markdown with its files in place of their placeholder words. Files without a placeholder come
 * last.
 */
export function renderPastedNoteFragment(fragment: Fragment, files: readonly SavedFile[]): string {
  const placed = new Set<SavedFile>()
  const nodes = new Map<string, Inline>()
  for (const image of checkedPlaceholders(fragment)) {
    const file = files.find(({ sourceIndex }) => sourceIndex === image.fileIndex)
    if (file) placed.add(file)
    nodes.set(fragment.markdown.slice(image.from, image.to), nodeFor(image, file))
  }
  const { blocks, found } = withNodes(parseMarkdown(fragment.markdown).blocks, nodes)
  if (found !== nodes.size) throw new UnclearPictureError()
  const others = files.filter((file) => !placed.has(file)).map(fileBlock)
  return serializeMarkdown({ blocks: [...blocks, ...others] })
}

class UnclearPictureError extends Error {
  override name = 'UnclearPictureError'
  constructor() {
    super('The pasted picture position could not be read. Paste it again.')
  }
}

function checkedPlaceholders({ markdown, images }: Fragment): Placeholder[] {
  const ordered = images.toSorted((a, b) => a.from - b.from)
  let end = 0
  for (const { from, to, fileIndex } of ordered) {
    const isWhole = [from, to, fileIndex].every(Number.isSafeInteger)
    if (!isWhole || from < end || to <= from || to > markdown.length || fileIndex < 0) {
      throw new Error('The pasted content could not be read. Paste it again.')
    }
    end = to
    const word = markdown.slice(from, to)
    const isOnlyOne = markdown.indexOf(word) === from && markdown.lastIndexOf(word) === from
    if (!/^[a-z\d]+$/i.test(word) || !isOnlyOne) throw new UnclearPictureError()
  }
  return ordered
}

function nodeFor({ fallback, title }: Placeholder, file: SavedFile | undefined): Inline {
  if (!file) return { type: 'text', text: fallback }
  const node = fileNode({ ...file, caption: fallback })
  return title ? { ...node, title } : node
}

function withNodes(blocks: readonly Block[], nodes: ReadonlyMap<string, Inline>) {
  const foundWords = new Set<string>()
  // Longer words first, so that the pattern finds "file12" and not only its beginning, "file1".
  const words = [...nodes.keys()].sort((a, b) => b.length - a.length)
  const pattern = new RegExp(`(${words.join('|')})`)

  const replace = (line: readonly Inline[]): Inline[] =>
    line.flatMap((node): Inline[] => {
      if ('children' in node) return [{ ...node, children: replace(node.children) }]
      if (node.type !== 'text') return [node]
      return node.text.split(pattern).flatMap((text): Inline[] => {
        const placed = nodes.get(text)
        if (placed) foundWords.add(text)
        return placed ? [placed] : text ? [{ type: 'text', text }] : []
      })
    })
  const replaceInSource = (source: string) =>
    source.split(pattern).map((text) => {
      const placed = nodes.get(text)
      if (!placed) return text
      foundWords.add(text)
      return serializeMarkdown({ blocks: [{ type: 'paragraph', children: [placed] }] })
    })
  const withFiles = (block: Block): Block =>
    block.type === 'raw'
      ? { ...block, source: replaceInSource(block.source).join('') }
      : mapLines(block, replace)
  const replaced = words.length === 0 ? [...blocks] : blocks.map(withFiles)
  return { blocks: replaced, found: foundWords.size }
}
