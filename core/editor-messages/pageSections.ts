/** Content that the app shows inside the note's page, so that it scrolls with the text. */
export type PageSection =
  | { kind: 'text'; text: string; tone?: 'secondary' | 'danger' }
  | { kind: 'tags'; label: string; tags: SectionTag[] }
  | { kind: 'actions'; text: string; buttons: SectionButton[] }
  /** A row of square tiles. Long-pressing a tile sends `LONG_PRESS_PREFIX` followed by its id. */
  | { kind: 'files'; files: SectionFile[] }

export type SectionTag = {
  id: string
  /** Empty for a tag that only has an icon. */
  text: string
  /** The text for screen readers. */
  label: string
  /** The colour of the square in front of the text. */
  color?: string
  /** A plus or an arrow in front of the text. */
  sign?: 'add' | 'fold'
  /** "quiet" draws the text in the secondary colour. */
  tone?: 'quiet' | 'danger'
  isButton: boolean
}

type SectionButton = { key: string; text: string }

export const LONG_PRESS_PREFIX = 'held:'

export type SectionFile = {
  id: string
  /** The text for screen readers. */
  label: string
  /** A thumbnail as a "data:" URL. */
  picture: string | null
  /** Such as "PDF". */
  type: string
  /** Shown below the tile. */
  name: string | null
  /** The length of a video, shown on its thumbnail. Empty if it is unknown, null for other tiles. */
  length: string | null
  state: 'sent' | 'waiting' | 'failed'
  /** The upload progress, from 0 to 1. */
  part: number
  /** How many files the last tile represents if not all fit, shown as "+4". Otherwise null. */
  more: number | null
}

export type ShownSection = {
  id: string
  section: PageSection
  /** True if the section is above the note's text, false if below. */
  isBefore: boolean
}
