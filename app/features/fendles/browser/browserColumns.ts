import { layout, space } from '@fendles/design/tokens'

export const ROW_LEFT = space.s2
const PREVIEW_GAP = space.s3

/** On smaller screens or with larger text, names and preview don't fit next to each other. */
const TWO_COLUMNS = { minWidth: 320, minHeight: 480, maxFontScale: 1.3 }

/** The share of the screen's width that the names get. It grows from `NARROW` to `WIDE`. */
const NARROW = { width: 320, share: 0.46 }
const WIDE = { width: 393, share: 205 / 393 }

/** `single`: the preview is below the selected name. `two`: there is room for it next to the names. */
export type BrowserColumns = {
  mode: 'single' | 'two'
  width: number
  nameWidth: number
  previewWidth: number
  /** `nameWidth` without the margins. */
  rowWidth: number
}

type Screen = { width: number; height: number; fontScale: number }

export function browserColumns({ width, height, fontScale }: Screen): BrowserColumns {
  const isTight = width < TWO_COLUMNS.minWidth || height < TWO_COLUMNS.minHeight
  if (isTight || fontScale >= TWO_COLUMNS.maxFontScale) {
    const rowWidth = width - ROW_LEFT - layout.gutter
    return { mode: 'single', width, nameWidth: width, previewWidth: width, rowWidth }
  }
  const nameWidth = Math.round(width * nameShare(width))
  const previewWidth = width - nameWidth
  const rowWidth = nameWidth - ROW_LEFT - PREVIEW_GAP
  return { mode: 'two', width, nameWidth, previewWidth, rowWidth }
}

function nameShare(width: number): number {
  const progress = (width - NARROW.width) / (WIDE.width - NARROW.width)
  return NARROW.share + Math.min(1, Math.max(0, progress)) * (WIDE.share - NARROW.share)
}
