import { type PreviewLine, shownLines } from '@fendles/core/note-text/previewLines'
import type { ImageText, SourceMedia } from '@fendles/core/wire/noteSource'
import { mediaPlan } from './mediaPlan'

type PictureText = {
  key: string
  /** The picture's position, such as "2/4". Null if only one picture has text. */
  counter: string | null
  markdown: string
  lines: PreviewLine[]
}

const MAX_FOLDED_LINES = 5

export function pictureTexts(
  imageText: readonly ImageText[],
  media: readonly SourceMedia[],
): PictureText[] {
  const withText = imageText
    .filter(({ markdown }) => markdown.trim() !== '')
    .sort((one, other) => one.mediaIndex - other.mediaIndex)
  // The number that the card shows with the picture. A video and its poster share a number.
  const numberOf = ({ mediaIndex }: ImageText) =>
    mediaIndex < media.length ? mediaPlan(media.slice(0, mediaIndex + 1)).length : mediaIndex + 1
  const count = Math.max(mediaPlan(media).length, ...withText.map(numberOf))
  return withText.map((picture, index) => ({
    key: `${picture.mediaIndex} ${index}`,
    counter: withText.length > 1 ? `${numberOf(picture)}/${count}` : null,
    markdown: picture.markdown.trim(),
    lines: shownLines(picture.markdown),
  }))
}

/** Shortens long text and returns the label of the button that shows all of it. */
export function foldTexts(pictures: readonly PictureText[]): {
  shown: readonly PictureText[]
  showAllLabel: string | null
} {
  const lines = pictures.flatMap((picture) => picture.lines)
  const items = lines.filter(isItem)
  // If there is a list, only its items count towards the limit, not its heading or other text.
  const counted = items.length > 0 ? items : lines
  const last = counted[MAX_FOLDED_LINES - 1]
  if (!last || counted.length === MAX_FOLDED_LINES) return { shown: pictures, showAllLabel: null }

  const visible = new Set(lines.slice(0, lines.indexOf(last) + 1))
  const shown = pictures.flatMap((picture) => {
    const beginning = picture.lines.filter((line) => visible.has(line))
    return beginning.length > 0 ? [{ ...picture, lines: beginning }] : []
  })
  return { shown, showAllLabel: items.length > 0 ? `Show all ${items.length}` : 'Show all' }
}

function isItem({ kind }: PreviewLine): boolean {
  return kind === 'item' || kind === 'task'
}
