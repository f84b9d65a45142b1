/** What a screen shows in the flow of a note's page, where it scrolls with the words. */
export type PageSection =
  | { kind: 'text'; text: string; tone?: 'secondary' | 'danger' }
  | { kind: 'tags'; label: string; tags: SectionTag[] }
  | { kind: 'actions'; text: string; buttons: SectionButton[] }
  /** One row of square tiles. A held tile answers with `HELD` before its id. */
  | { kind: 'files'; files: SectionFile[] }

export type SectionTag = {
  id: string
  /** Empty for a tag that is only its sign. */
  text: string
  /** What a screen reader says. */
  label: string
  /** Of the square before the words. */
  color?: string
  sign?: 'add' | 'fold'
  /** "quiet" is for what is still under way. */
  tone?: 'quiet' | 'danger'
  isButton: boolean
}

type SectionButton = { key: string; text: string }

export const HELD = 'held:'

export type SectionFile = {
  id: string
  /** What a screen reader says. */
  label: string
  /** A small picture of it, as a "data:" address; else its type is written there. */
  picture: string | null
  /** "PDF". */
  type: string
  /** Under the tile of what has no picture. */
  name: string | null
  /** Over the first picture of a video; empty where its length isn't known. */
  length: string | null
  state: 'sent' | 'waiting' | 'failed'
  /** How much of it has left, from 0 to 1. */
  part: number
  /** How many files this tile stands for, itself included, where there are more than fit. */
  more: number | null
}

export type ShownSection = {
  id: string
  section: PageSection
  /** Over the note's words; else it stands under them. */
  isBefore: boolean
}
