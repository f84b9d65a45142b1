import { AlertIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout } from '@fendles/design/tokens'
import type { ReactElement } from 'react'
import { StyleSheet, View } from 'react-native'
import { PlaceholderOrTrouble } from '../../base/library/PlaceholderOrTrouble'
import type { ListRow } from './listTable'
import { NothingMatches } from './NothingMatches'
import { TilePlaceholders, type TileSize } from './TileRow'
import type { List } from './useList'

type Props<Row extends ListRow> = {
  list: List<Row>
  tiles: TileSize | undefined
  nothing: ReactElement
}

/** What a list shows instead of rows: placeholders, an error, or a message that it is empty. */
export function ListStandIn<Row extends ListRow>({ list, tiles, nothing }: Props<Row>) {
  const { source, view, table } = list
  const isReading = list.isWaiting || (source.data.length === 0 && !source.isFetched)
  const isLongRead = useReadWait(isReading && !source.isError)
  if (source.isError)
    return (
      <CouldNotRead
        glyph={AlertIcon}
        object={`your ${table.noun}s`}
        line="Nothing has been lost."
        onRetry={source.refetch}
      />
    )
  if (isLongRead)
    return (
      <PlaceholderOrTrouble>
        {tiles ? <TilePlaceholders tiles={tiles} /> : <RowsPlaceholder />}
      </PlaceholderOrTrouble>
    )
  if (isReading) return null
  const isFiltered = source.data.length > 0 && Object.keys(view.filters).length > 0
  return isFiltered ? <NothingMatches list={list} /> : nothing
}

function RowsPlaceholder() {
  return (
    <View style={styles.toTheEdges}>
      <SkeletonRows breath={useSkeletonBreath()} />
    </View>
  )
}

const styles = StyleSheet.create({
  toTheEdges: { marginHorizontal: -layout.gutter },
})
