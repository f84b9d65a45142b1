import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { FilterChip } from '@fendles/design/chips/FilterChip'
import { rowZero } from '@fendles/design/chips/rowZero'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { SortControl } from '@fendles/design/chips/SortControl'
import { StyleSheet, View } from 'react-native'
import { fendlePigment } from '../fendles/fendlePigment'
import { type ActivePick, activePicks } from './activeFilters'
import { pickCount, withoutPick } from './filterRows'
import type { ListField, ListRow, ListSurroundings, ListTable, ListView } from './listTable'
import { PickChip } from './PickChip'
import type { ChangeView } from './useListView'

type Props<Row extends ListRow> = {
  table: ListTable<Row>
  view: ListView
  around: ListSurroundings
  onChange: ChangeView
  /** Opens the filter sheet, on one field or on all. */
  onFilter(field: string | null): void
  onSort(): void
}

/** Stands above a list: what narrows it, the ways to narrow it, and its order. */
export function ControlBand<Row extends ListRow>(props: Props<Row>) {
  const { table, view, around, onChange, onFilter, onSort } = props
  const picks = activePicks(table, view.filters, around)
  const canChooseFendle = around.fendles.byId.size > 1
  const doors = table.fields.filter(
    ({ id, kind, inBand }) =>
      inBand && !view.filters[id]?.length && (kind !== 'fendles' || canChooseFendle),
  )
  const sortField = table.fields.find(({ id }) => id === view.sort.by)
  const takeOff = ({ field, value }: ActivePick<Row>) =>
    onChange(({ filters }) => ({ filters: withoutPick(filters, field, value) }))
  return (
    <View style={styles.band}>
      <View style={styles.lane}>
        <ChipLane testID="list-lane">
          <FilterChip
            iconOnly
            active={picks.length > 0}
            appliedCount={pickCount(view.filters)}
            onPress={() => onFilter(null)}
            testID="list-filter"
          />
          {picks.map((pick) => (
            <PickInBand
              key={`${pick.field.id} ${pick.value}`}
              pick={pick}
              around={around}
              onPress={() => onFilter(pick.field.id)}
              onClear={() => takeOff(pick)}
            />
          ))}
          {doors.map((field) => (
            <Door key={field.id} field={field} onPress={() => onFilter(field.id)} />
          ))}
        </ChipLane>
      </View>
      <View style={styles.sort}>
        <SortControl
          label={sortField?.sort ?? ''}
          isDefault={view.sort.by === table.sortedBy && !view.sort.reversed}
          onPress={onSort}
          testID="list-sort"
        />
      </View>
    </View>
  )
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
  around: ListSurroundings
  onPress(): void
  onClear(): void
}

function PickInBand<Row>({ pick, around, onPress, onClear }: PickProps<Row>) {
  const { field, value, label } = pick
  if (field.kind !== 'fendles')
    return <PickChip label={label} picked onPress={onPress} onClear={onClear} />
  const fendleId = idFrom<FendleId>(value)
  return (
    <ScopeChip
      state="active"
      leafName={label}
      fendle={fendlePigment(around.fendles, fendleId)}
      includedSubFendles={subtreeIds(around.fendles, fendleId).size - 1}
      origin="applied"
      onPress={onPress}
      onClear={onClear}
    />
  )
}

const styles = StyleSheet.create({
  band: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: rowZero.laneToPinnedGap },
  lane: { flex: 1 },
  sort: { maxWidth: `${rowZero.pinnedMaxShare * 100}%` },
})
