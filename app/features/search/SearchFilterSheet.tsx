import { shiftDay } from '@fendles/core/dates/dayKeys'
import { dayValueWording } from '@fendles/core/dates/dayWording'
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
import { Segmented } from '@fendles/design/controls/Segmented'
import { grid } from '@fendles/design/grid'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { SheetSectionRule } from '@fendles/design/sheets/SheetSectionRule'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DayCalendar } from '../../base/dates/pickers/DayCalendar'
import { useActiveTimezone } from '../../base/dates/useActiveTimezone'
import { useNow } from '../../base/dates/useNow'
import { OptionsSection } from '../../parts/lists/OptionsSection'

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
    if (next === date) return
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

type SavedDateRangeProps = {
  filters: SearchFilterChoices
  today: string
  onChange(filters: SearchFilterChoices): void
}

function SavedDateRange({ filters, today, onChange }: SavedDateRangeProps) {
  const { startDay = today, endDay = today } = filters
  const [picking, setPicking] = useState<'first' | 'last'>('first')
  // If the first day would be after the last, both become the picked day.
  const pick = (day: string) =>
    onChange(
      picking === 'first'
        ? { ...filters, startDay: day, endDay: day > endDay ? day : endDay }
        : { ...filters, endDay: day, startDay: day < startDay ? day : startDay },
    )
  return (
    <View style={styles.body}>
      <Segmented
        label="First or last day"
        items={[
          { label: `From ${dayValueWording({ key: startDay, time: null }, today)}` },
          { label: `To ${dayValueWording({ key: endDay, time: null }, today)}` },
        ]}
        active={picking === 'first' ? 0 : 1}
        onChange={(index) => setPicking(index === 0 ? 'first' : 'last')}
      />
      <DayCalendar
        day={picking === 'first' ? startDay : endDay}
        span={{ from: startDay, to: endDay }}
        today={today}
        onPick={pick}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  body: { gap: space.s3, marginHorizontal: grid.margin, marginVertical: space.s2 },
})
