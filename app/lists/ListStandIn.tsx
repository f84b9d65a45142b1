import { TextButton } from '@fendles/design/controls/TextButton'
import { AlertIcon } from '@fendles/design/glyphs/icons'
import { EmptyStateBlock } from '@fendles/design/lists/EmptyStateBlock'
import { NotRead } from '@fendles/design/lists/NotRead'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, space } from '@fendles/design/tokens'
import type { ReactElement } from 'react'
import { StyleSheet, View } from 'react-native'
import { activePicks, pickAsFilter, pickToTakeOff } from './activeFilters'
import { withoutPick } from './filterRows'
import type { ListRow } from './listTable'
import type { List } from './useList'

type Props<Row extends ListRow> = { list: List<Row>; nothing: ReactElement }

/** What a list shows in place of rows. */
export function ListStandIn<Row extends ListRow>({ list, nothing }: Props<Row>) {
  const { source, view, table } = list
  const isReading = list.isWaiting || (source.data.length === 0 && !source.isFetched)
  const isLongRead = useReadWait(isReading && !source.isError)
  if (source.isError)
    return (
      <NotRead
        glyph={AlertIcon}
        object={`your ${table.noun}s`}
        line="Nothing has been lost."
        onRetry={source.refetch}
      />
    )
  if (isLongRead) return <RowsToCome />
  if (isReading) return null
  return Object.keys(view.filters).length > 0 ? <NothingMatches list={list} /> : nothing
}

function RowsToCome() {
  return (
    <View style={styles.toTheEdges}>
      <SkeletonRows breath={useSkeletonBreath()} />
    </View>
  )
}

/** Names the filters that leave nothing, and offers to take off the one that hides most. */
function NothingMatches<Row extends ListRow>({ list }: { list: List<Row> }) {
  const { table, view, around, source, change } = list
  const picks = activePicks(table, view.filters, around)
  const best = pickToTakeOff(source.data, { table, filters: view.filters, around })
  return (
    <View style={[styles.toTheEdges, styles.nothing]} testID="nothing-matches">
      <EmptyStateBlock
        kindLabel={`${table.noun}s`}
        filters={picks.map((pick) => pickAsFilter(pick, around))}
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
    </View>
  )
}

const styles = StyleSheet.create({
  toTheEdges: { marginHorizontal: -layout.gutter },
  nothing: { paddingTop: space.s8, gap: space.s4 },
})
