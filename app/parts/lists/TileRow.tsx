import { SkeletonBar, SkeletonShape } from '@fendles/design/skeleton/SkeletonShape'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { layout, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import type { ReactElement } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { ListRow } from './listTable'

/** Text sizes from which fewer tiles fit next to each other. */
const FEWER_COLUMNS_FROM = 1.3
const ONE_COLUMN_FROM = 2
/** Pages at least this wide have room for another tile. */
const WIDE_PAGE = 560

const COLUMNS = [0, 1, 2, 3]
const PLACEHOLDER_ROWS = [0, 1, 2, 3]

/** Book covers can be small, while photos need more space. */
export type TileSize = 'small' | 'large'

export function useTileColumns(tiles: TileSize = 'small'): number {
  const scale = useFontScale()
  const { width } = useWindowDimensions()
  if (scale >= ONE_COLUMN_FROM) return 1
  if (tiles === 'large') return width >= WIDE_PAGE ? 3 : 2
  const fewerColumns = scale >= FEWER_COLUMNS_FROM ? 1 : 0
  return (width >= WIDE_PAGE ? 4 : 3) - fewerColumns
}

type Props<Row extends ListRow> = {
  tiles: readonly Row[]
  columns: number
  renderTile(tile: Row): ReactElement
}

/** The tiles of a shorter last row have the same width as the others. */
export function TileRow<Row extends ListRow>({ tiles, columns, renderTile }: Props<Row>) {
  return (
    <View style={styles.row}>
      {COLUMNS.slice(0, columns).map((column) => {
        const tile = tiles[column]
        return (
          <View key={column} style={styles.cell}>
            {tile && renderTile(tile)}
          </View>
        )
      })}
    </View>
  )
}

const PLACEHOLDER_TILES = COLUMNS.map((column) => ({ id: String(column) }))

export function TilePlaceholders({ tiles }: { tiles: TileSize }) {
  const breath = useSkeletonBreath()
  const columns = useTileColumns(tiles)
  return (
    <View accessible role="progressbar" aria-label="Loading" style={styles.placeholders}>
      {PLACEHOLDER_ROWS.map((row) => (
        <TileRow
          key={row}
          tiles={PLACEHOLDER_TILES}
          columns={columns}
          renderTile={() => (
            <View style={styles.tile}>
              <SkeletonShape breath={breath} width="100%" style={styles.cover} />
              <SkeletonBar breath={breath} width="82%" fontSize={13} />
            </View>
          )}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    gap: layout.gridGap,
    marginHorizontal: layout.gutter,
    marginBottom: space.s5,
  },
  cell: { flex: 1 },
  placeholders: { marginHorizontal: -layout.gutter },
  tile: { gap: space.s2 },
  cover: { aspectRatio: 2 / 3 },
})
