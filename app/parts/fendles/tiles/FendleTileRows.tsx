import { grid, span } from '@fendles/design/grid'
import { useFontScale } from '@fendles/design/type/fontScale'
import type { ReactNode } from 'react'
import { StyleSheet, useWindowDimensions, View } from 'react-native'
import type { TileRow } from './packTiles'

/** Points at the normal text size. In less, narrow tiles would cut most names: all are alike then. */
const ROOM_FOR_NARROW_TILES = 340
const ROOM_FOR_TWO_TILES = 240

type Look = { minHeight: number; isWide: boolean }

type Props = {
  rows: readonly TileRow[]
  /** Draws the tile of this fendle. */
  renderTile(id: string, look: Look): ReactNode
}

/** Tiles in the places that `packTiles` gave them. */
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
                // One under the other they are as high as they need.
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
