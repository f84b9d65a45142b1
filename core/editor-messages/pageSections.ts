/** What a screen shows in the flow of a note's page, where it scrolls with the words. */
export type PageSection =
  | { kind: 'text'; text: string; tone?: 'secondary' | 'danger' }
  | { kind: 'tags'; label: string; tags: SectionTag[] }
  | { kind: 'actions'; text: string; buttons: SectionButton[] }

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

export type SectionButton = { key: string; text: string }

export type PlacedSection = {
  id: string
  section: PageSection
  /** Over the note's words; else it stands under them. */
  isBefore: boolean
}
