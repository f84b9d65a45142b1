import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { chip } from '@fendles/design/chips/chipGeometry'
import { FilterChip } from '@fendles/design/chips/FilterChip'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { SortControl } from '@fendles/design/chips/SortControl'
import { useWidestChip } from '@fendles/design/chips/useWidestChip'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { Fragment } from 'react'
import { StyleSheet, View } from 'react-native'
import { fendlePigment } from '../fendles/fendlePigment'
import { type ActivePick, activePicks } from './activeFilters'
import { bandParts } from './bandParts'
import { pickCount, togglePick, withoutPick } from './filterRows'
import type { FilterOption } from './filterSections'
import {
  hasDefaultSort,
  type ListContext,
  type ListField,
  type ListRow,
  type ListTable,
  type ListView,
} from './listTable'
import { PickChip } from './PickChip'
import type { ListSource } from './useList'
import type { ChangeView } from './useListView'

type Props<Row extends ListRow> = {
  table: ListTable<Row>
  view: ListView
  context: ListContext
  source: ListSource<Row>
  onChange: ChangeView
  /** Opens the filter sheet for one field, or for all. */
  onFilter(field: string | null): void
  onSort(): void
}

const FILTER_BUTTON_WIDTH = 50
/** Room for the filter button and the beginning of a chip that opens a choice. */
const MIN_LANE_WIDTH = 96

/** Active filters, quick filters and the sort button, above a list. */
export function ControlBand<Row extends ListRow>(props: Props<Row>) {
  const { table, view, context, source, onChange, onFilter, onSort } = props
  const { filters } = view
  const parts = bandParts(source.data, { table, filters, context, differIn: source.differIn })
  const quickFilters = parts.flatMap((part) => (part.kind === 'options' ? part : []))
  // Quick filters highlight their selected values, so these aren't shown a second time as active filters.
  const picks = activePicks(table, filters, context).filter(
    ({ field }) => !quickFilters.some((part) => part.field.id === field.id),
  )
  const widestChip = useWidestChip()
  // The sort button moves to its own line if the first filter wouldn't fit next to it.
  const minLaneWidth =
    picks.length + quickFilters.length > 0
      ? FILTER_BUTTON_WIDTH + chip.gap + widestChip
      : MIN_LANE_WIDTH
  const sortField = table.fields.find(({ id }) => id === view.sort.by)
  const takeOff = ({ field, value }: ActivePick<Row>) =>
    onChange(({ filters }) => ({ filters: withoutPick(filters, field, value) }))
  return (
    <View style={styles.band}>
      <View style={[styles.lane, { flexBasis: minLaneWidth }]}>
        <ChipLane testID="list-lane">
          <FilterChip
            appliedCount={pickCount(filters)}
            onPress={() => onFilter(null)}
            testID="list-filter"
          />
          {picks.map((pick) => (
            <PickInBand
              key={`${pick.field.id} ${pick.value}`}
              pick={pick}
              context={context}
              maxWidth={widestChip}
              onPress={() => onFilter(pick.field.id)}
              onClear={() => takeOff(pick)}
            />
          ))}
          {parts.map(
            ({ kind, field }) =>
              kind === 'door' && (
                <Door key={field.id} field={field} onPress={() => onFilter(field.id)} />
              ),
          )}
          {quickFilters.map(({ field, options }, index) => (
            <Fragment key={field.id}>
              {index > 0 && <Divider />}
              <Options
                field={field}
                options={options}
                onToggle={(value) =>
                  onChange((latest) => ({ filters: togglePick(latest.filters, field, value) }))
                }
              />
            </Fragment>
          ))}
        </ChipLane>
      </View>
      <View style={styles.sort}>
        <SortControl
          label={sortField?.sort ?? ''}
          isDefault={hasDefaultSort(table, view.sort)}
          onPress={onSort}
          testID="list-sort"
        />
      </View>
    </View>
  )
}

type OptionsProps<Row> = {
  field: ListField<Row>
  options: readonly FilterOption[]
  onToggle(value: string): void
}

function Options<Row>({ field, options, onToggle }: OptionsProps<Row>) {
  return options.map(({ id, label, picked }) => (
    <PickChip
      key={id}
      label={label}
      picked={picked}
      onPress={() => onToggle(id)}
      testID={`list-option-${field.id}-${id}`}
    />
  ))
}

function Divider() {
  const { hairline } = useTheme().color
  return <View aria-hidden style={[styles.divider, { backgroundColor: hairline }]} />
}

function Door<Row>({ field, onPress }: { field: ListField<Row>; onPress(): void }) {
  const testID = `list-door-${field.id}`
  return field.kind === 'fendles' ? (
    <ScopeChip state="inactive" onPress={onPress} testID={testID} />
  ) : (
    <PickChip label={field.label} isDoor onPress={onPress} testID={testID} />
  )
}

type PickProps<Row> = {
  pick: ActivePick<Row>
  context: ListContext
  maxWidth: number
  onPress(): void
  onClear(): void
}

function PickInBand<Row>({ pick, context, maxWidth, onPress, onClear }: PickProps<Row>) {
  const { field, value, label } = pick
  if (field.kind !== 'fendles')
    return (
      <View style={{ maxWidth }}>
        <PickChip label={label} picked onPress={onPress} onClear={onClear} />
      </View>
    )
  const fendleId = idFrom<FendleId>(value)
  return (
    <ScopeChip
      state="active"
      leafName={label}
      pigment={fendlePigment(context.fendles, fendleId)}
      includedSubFendles={subtreeIds(context.fendles, fendleId).size - 1}
      maxWidth={maxWidth}
      onPress={onPress}
      onClear={onClear}
    />
  )
}

const styles = StyleSheet.create({
  band: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    columnGap: 13,
    rowGap: space.s2,
  },
  lane: { flexGrow: 1, flexShrink: 1 },
  divider: { width: 1, height: 16 },
  sort: { maxWidth: '100%', marginLeft: 'auto' },
})
