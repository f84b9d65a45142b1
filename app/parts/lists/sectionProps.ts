import type { FilterSection } from './filterSections'

/** The props of each section in the filter sheet. */
export type SectionProps<Kind extends FilterSection['kind'] = FilterSection['kind']> = {
  section: Extract<FilterSection, { kind: Kind }>
  /** Whether this is the only section. It then needs no heading, because the sheet's title names the field. */
  isAlone: boolean
  /** The search text for a long list of values. */
  query: string
  noun: string
  onToggle(value: string): void
}
