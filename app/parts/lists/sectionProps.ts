import type { FilterSection } from './filterSections'

/** The props of each section in the filter sheet. */
export type SectionProps<Kind extends FilterSection['kind'] = FilterSection['kind']> = {
  section: Extract<FilterSection, { kind: Kind }>
  /** The sheet's title already names the field. */
  isAlone: boolean
  /** The search text for a long list of values. */
  query: string
  noun: string
  onToggle(value: string): void
}
