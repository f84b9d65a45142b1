import { TextButton } from '@fendles/design/controls/TextButton'
import { EmptyStateBlock } from '@fendles/design/lists/EmptyStateBlock'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { activePicks, filterToRemove, pickAsFilter } from './activeFilters'
import { withoutPick } from './filterRows'
import type { ListRow } from './listTable'
import type { List } from './useList'

type Props<Row extends ListRow> = {
  list: List<Row>
  /** A button that searches more than this list, such as the whole fendle instead of one of its tabs. */
  widen?: { label: string; onPress(): void }
}

/** Shown if no item matches the filters. */
export function NothingMatches<Row extends ListRow>({ list, widen }: Props<Row>) {
  const { table, view, context, source, change } = list
  const picks = activePicks(table, view.filters, context)
  const best = filterToRemove(source.data, { table, filters: view.filters, context })
  return (
    <View style={styles.nothing} testID="nothing-matches">
      <EmptyStateBlock
        kindLabel={`${table.noun}s`}
        filters={picks.map((pick) => pickAsFilter(pick, context))}
        onClearFilters={() => change({ filters: {} })}
      />
      {best && (
        <TextButton
          label={`Without “${best.pick.label}”: ${best.count}`}
          onPress={() =>
            change(({ filters }) => ({
              filters: withoutPick(filters, best.pick.field, best.pick.value),
            }))
          }
          testID="take-off-filter"
        />
      )}
      {widen && <TextButton {...widen} testID="widen-list" />}
    </View>
  )
}

const styles = StyleSheet.create({
  nothing: { marginHorizontal: -layout.gutter, paddingTop: space.s8, gap: space.s4 },
})
