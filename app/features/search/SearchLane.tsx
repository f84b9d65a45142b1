import { anyOpenTaskRead } from '@fendles/client/reads/tasks/taskReads'
import { subtreeIds } from '@fendles/core/fendles/fendleTree'
import { ChipLane } from '@fendles/design/chips/ChipLane'
import { FilterChip } from '@fendles/design/chips/FilterChip'
import { ScopeChip } from '@fendles/design/chips/ScopeChip'
import { useWidestChip } from '@fendles/design/chips/useWidestChip'
import { StyleSheet, View } from 'react-native'
import { useRead } from '../../base/library/useRead'
import { fendlePigment } from '../../parts/fendles/fendlePigment'
import { PickChip } from '../../parts/lists/PickChip'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { pickedFilters } from './pickedFilters'
import type { SearchChoices } from './searchChoices'

type Props = {
  choices: SearchChoices
  onChange(change: Partial<SearchChoices>): void
  onFilter(): void
  onFendle(): void
}

export function SearchLane({ choices, onChange, onFilter, onFendle }: Props) {
  const { fendleId, onlyHere, onlyTasks, filters } = choices
  const { data: fendles, isFetched } = useEveryFendle()
  const { data: openTasks } = useRead(anyOpenTaskRead())
  const fendle = fendleId === null ? undefined : fendles.byId.get(fendleId)
  const picked = pickedFilters(filters)
  const widestChip = useWidestChip()
  // A new library contains only the Inbox, so there is nothing to choose.
  const hasFendles = !isFetched || fendles.byId.size > 1
  const innerFendles = fendle ? subtreeIds(fendles, fendle.id).size - 1 : 0
  return (
    <View style={styles.lane}>
      <ChipLane testID="search-lane">
        <FilterChip appliedCount={picked.length} onPress={onFilter} testID="search-filter" />
        {fendle ? (
          <ScopeChip
            state="active"
            leafName={fendle.name}
            pigment={fendlePigment(fendles, fendle.id)}
            includedSubFendles={onlyHere ? 0 : innerFendles}
            maxWidth={widestChip}
            onPress={onFendle}
            onClear={() => onChange({ fendleId: null })}
            testID="search-fendle"
          />
        ) : (
          hasFendles && <ScopeChip state="inactive" onPress={onFendle} testID="search-fendle" />
        )}
        {innerFendles > 0 && (
          <PickChip
            label="Only here"
            picked={onlyHere}
            onPress={() => onChange({ onlyHere: !onlyHere })}
          />
        )}
        {(openTasks.length > 0 || onlyTasks) && (
          <PickChip
            label="Tasks"
            picked={onlyTasks}
            onPress={() => onChange({ onlyTasks: !onlyTasks })}
            testID="search-tasks"
          />
        )}
        {picked.map(({ label, without }) => (
          <PickChip
            key={label}
            label={label}
            picked
            onPress={onFilter}
            onClear={() => onChange({ filters: without })}
          />
        ))}
      </ChipLane>
    </View>
  )
}

const styles = StyleSheet.create({ lane: { flex: 1 } })
