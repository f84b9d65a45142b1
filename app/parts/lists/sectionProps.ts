import type { FilterSection } from './filterSections'

/** What each part of the filter sheet gets. */
export type SectionProps<Kind extends FilterSection['kind'] = FilterSection['kind']> = {
  section: Extract<FilterSection, { kind: Kind }>
  /** The sheet's title names it already. */
  isAlone: boolean
  /** What the person looks for in a long list. */
  query: string
  noun: string
  onToggle(value: string): void
}
