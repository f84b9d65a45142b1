import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import {
  emptySearchFilters,
  extraSearchFiltersActive,
  SEARCH_NOTE_TYPES,
  SEARCH_SOURCES,
  type SearchFilterChoices,
  savedDateLabel,
} from '@fendles/core/search/searchFilters'
import { SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useNow } from '../../base/dates/useNow'
import { OptionsSection } from '../../parts/lists/OptionsSection'
import { SavedDateRange } from './SavedDateRange'

type Props = {
  visible: boolean
  onClose(): void
  filters: SearchFilterChoices
  onChange(filters: SearchFilterChoices): void
}

export function SearchFilterSheet({ visible, onClose, filters, onChange }: Props) {
  const zone = useActiveTimezone()
  const today = dayKeyInZone(useNow([], { midnightIn: zone }), zone)
  const { kinds, content, date, includeArchived } = filters
  const reset = () => onChange(emptySearchFilters())

  function pickDate(next: SearchFilterChoices['date']): void {
    const days = next === 'custom' && { startDay: shiftDay(today, -6), endDay: today }
    onChange({ ...filters, ...days, date: next })
  }
  return (
    <AppSheet visible={visible} onClose={onClose} hideHandle>
      <SheetShell
        title="Filter"
        onClose={onClose}
        headerAction={
          extraSearchFiltersActive(filters) ? { label: 'Reset', onPress: reset } : undefined
        }
        testID="search-filter-sheet"
      >
        <Choices
          label="Notes about"
          options={SEARCH_NOTE_TYPES}
          picked={kinds}
          onPick={(kind) =>
            onChange({
              ...filters,
              kinds: kinds.includes(kind) ? kinds.filter((one) => one !== kind) : [...kinds, kind],
            })
          }
        />
        <SheetSectionRule />
        <Choices
          label="With"
          options={SEARCH_SOURCES}
          picked={content ? [content] : []}
          onPick={(source) =>
            onChange({ ...filters, content: source === content ? undefined : source })
          }
        />
        <SheetSectionRule />
        <Choices label="Saved" options={DATES} picked={[date]} onPick={pickDate} />
        {date === 'custom' && (
          <SavedDateRange filters={filters} today={today} onChange={onChange} />
        )}
        <SheetSectionRule />
        <Choices
          label="Archive"
          options={ARCHIVE}
          picked={includeArchived ? ['archived'] : []}
          onPick={() => onChange({ ...filters, includeArchived: !includeArchived })}
        />
      </SheetShell>
    </AppSheet>
  )
}

const labelOf = (date: SearchFilterChoices['date']) =>
  savedDateLabel({ ...emptySearchFilters(), date })

const DATES = {
  any: labelOf('any'),
  today: labelOf('today'),
  week: labelOf('week'),
  month: labelOf('month'),
  custom: 'Between two days',
}

const ARCHIVE = { archived: 'Archived notes too' }

type ChoicesProps<Id extends string> = {
  label: string
  options: Readonly<Record<string, string>>
  picked: readonly Id[]
  onPick(id: Id): void
}

function Choices<Id extends string>({ label, options, picked, onPick }: ChoicesProps<Id>) {
  return (
    <OptionsSection
      isAlone={false}
      section={{
        id: label.toLowerCase(),
        kind: 'options',
        label,
        options: Object.entries(options).map(([id, name]) => ({
          id,
          label: name,
          picked: picked.some((one) => one === id),
        })),
      }}
      onToggle={(id) => onPick(id as Id)}
    />
  )
}
