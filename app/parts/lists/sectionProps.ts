import type { FilterSection } from './filterSections'

export type SectionProps<Kind extends FilterSection['kind'] = FilterSection['kind']> = {
  section: Extract<FilterSection, { kind: Kind }>
  /** A single section needs no heading, because the sheet's title names the field. */
  isAlone: boolean
  query: string
  noun: string
  onToggle(value: string): void
}
