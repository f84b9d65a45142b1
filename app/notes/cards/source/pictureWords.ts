import { type PreviewLine, shownLines } from '@fendles/core/note-text/previewLines'
import type { ImageText } from '@fendles/core/wire/noteSource'

/** The words that one picture shows. */
type PictureWords = {
  key: string
  /** Which picture it is, "2/4", where several have words. */
  counter: string | null
  markdown: string
  lines: PreviewLine[]
}

const FOLDED_LENGTH = 5

export function pictureWords(imageText: readonly ImageText[], mediaCount: number): PictureWords[] {
  const read = imageText
    .filter(({ markdown }) => markdown.trim() !== '')
    .sort((one, other) => one.mediaIndex - other.mediaIndex)
  const count = Math.max(mediaCount, ...read.map(({ mediaIndex }) => mediaIndex + 1))
  return read.map(({ mediaIndex, markdown }, place) => ({
    key: `${mediaIndex} ${place}`,
    counter: read.length > 1 ? `${mediaIndex + 1}/${count}` : null,
    markdown: markdown.trim(),
    lines: shownLines(markdown),
  }))
}

/** The beginning of long words, and what the button says that shows them all. */
export function foldWords(pictures: readonly PictureWords[]): {
  shown: readonly PictureWords[]
  showAll: string | null
} {
  const lines = pictures.flatMap((picture) => picture.lines)
  const items = lines.filter(isItem)
  // Of a list, items are counted: its heading and what stands between them come along.
  const counted = items.length > 0 ? items : lines
  const last = counted[FOLDED_LENGTH - 1]
  if (!last || counted.length === FOLDED_LENGTH) return { shown: pictures, showAll: null }

  const kept = new Set(lines.slice(0, lines.indexOf(last) + 1))
  const shown = pictures.flatMap((picture) => {
    const beginning = picture.lines.filter((line) => kept.has(line))
    return beginning.length > 0 ? [{ ...picture, lines: beginning }] : []
  })
  return { shown, showAll: items.length > 0 ? `Show all ${items.length}` : 'Show all' }
}

function isItem({ kind }: PreviewLine): boolean {
  return kind === 'item' || kind === 'task'
}
