import type { Change } from './changes/changeList'
import type { CutText, LineBounds } from './changes/cutText'

/** Three texts of one note: what each side made of the base, and its changes against it. */
export type MergeTexts = {
  base: CutText
  lines: LineBounds
  /** The note as it is now, and what changed it. */
  current: string
  ours: Change[]
  /** The text to bring in, and what it changed. */
  wanted: string
  theirs: Change[]
}
