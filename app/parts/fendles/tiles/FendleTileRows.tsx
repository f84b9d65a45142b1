import { grid, span } from '@fendles/design/grid'
import { useFontScale } from '@fendles/design/type/fontScale'
import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { TileStyle } from './NotesTile'
import type { TileRow } from './packTiles'

/**
 * On screens narrower than this, the tiles of a row are equally wide, because most names wouldn't fit into a narrow
 * tile. In points, at the normal text size.
 */
const ROOM_FOR_NARROW_TILES = 340
/** On screens narrower than this, each tile has a row to itself. */
const ROOM_FOR_TWO_TILES = 240

type Props = {
  rows: readonly TileRow[]
  renderTile(id: string, style: TileStyle): ReactNode
}

export function FendleTileRows({ rows, renderTile }: Props) {
  const room = useWindowDimensions().width / useFontScale()
  const isStack = room < ROOM_FOR_TWO_TILES
  return (
    <View style={styles.rows}>
      {rows.map(({ minHeight, tiles }) => (
        <View key={tiles.map(({ id }) => id).join()} style={[styles.row, isStack && styles.stack]}>
          {tiles.map((tile) => {
            const columns = room < ROOM_FOR_NARROW_TILES ? 3 : tile.span
            const isWide = columns > 3 || tiles.length === 1 || isStack
            return (
              <View
                key={tile.id}
                // In a column, these styles would set the tile's height instead of its width.
                style={!isStack && [styles.beside, { flexGrow: span(columns) }]}
              >
                {renderTile(tile.id, { minHeight, isWide })}
              </View>
            )
          })}
        </View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  rows: { gap: grid.gutter },
  row: { flexDirection: 'row', gap: grid.gutter },
  stack: { flexDirection: 'column' },
  beside: { flexBasis: 0 },
})
