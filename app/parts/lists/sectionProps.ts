import type { FilterSection } from './filterSections'

export type SectionProps<Kind extends FilterSection['kind'] = FilterSection['kind']> = {
  section: Extract<FilterSection, { kind: Kind }>
  /** Whether this is the sheet's only section, whose label is already the sheet's title. */
  isAlone: boolean
  query: string
  noun: string
  onToggle(value: string): void
}
