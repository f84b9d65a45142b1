import { AlertIcon } from '@fendles/design/glyphs/icons'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import type { ReactElement } from 'react'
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
        {tiles ? <TilePlaceholders tiles={tiles} /> : <PageSkeleton />}
      </PlaceholderOrTrouble>
    )
  if (isReading) return null
  const isFiltered = source.data.length > 0 && Object.keys(view.filters).length > 0
  return isFiltered ? <NothingMatches list={list} /> : nothing
}
