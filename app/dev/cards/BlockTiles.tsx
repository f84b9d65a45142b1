import { StyleSheet, View } from 'react-native'
import { PagePicture } from '../../parts/files/PagePicture'
import type { BlockStyle } from './blockStyle'
import { NoteBlockLiveMap } from './NoteBlockLiveMap'
import type { BlockTile } from './noteBlockContent'
import { PinField } from './PinField'

const INSET = 8
const GAP = 6
/** In a stack, the next tile starts after this share of a tile's width. */
const STACK_STEP = 0.42

type Props = {
  tiles: readonly BlockTile[]
  blockStyle: BlockStyle
  height: number
  ink: string
  onMissing(tile: BlockTile): void
}

/** A single tile fills the block. Several tiles are side by side or stacked, each as tall as the block allows. */
export function BlockTiles({ tiles, blockStyle, height, ...drawn }: Props) {
  const [first, ...others] = tiles
  if (!first) return null
  if (others.length === 0)
    return (
      <View style={StyleSheet.absoluteFill}>
        <Tile tile={first} blockStyle={blockStyle} {...drawn} />
      </View>
    )
  const isStack = blockStyle.treatment === 'stack'
  return (
    <View style={[styles.row, !isStack && styles.parted]}>
      {tiles.map((tile, index) => {
        // A stacked tile takes up less than its width, so that the next one starts behind it.
        const room = isStack && index < others.length ? STACK_STEP : 1
        const flexBasis = (height - 2 * INSET) * tile.aspect * room
        return (
          <View key={tile.key} style={[styles.slot, { flexBasis, zIndex: tiles.length - index }]}>
            <View style={[styles.tile, { width: `${100 / room}%`, aspectRatio: tile.aspect }]}>
              {tile.kind === 'map' && (
                <View style={[styles.paper, { backgroundColor: drawn.ink }]} />
              )}
              <Tile tile={tile} blockStyle={blockStyle} {...drawn} />
            </View>
          </View>
        )
      })}
    </View>
  )
}

type TileProps = Pick<Props, 'blockStyle' | 'ink' | 'onMissing'> & { tile: BlockTile }

function Tile({ tile, blockStyle, ink, onMissing }: TileProps) {
  if (tile.kind === 'picture')
    return <PagePicture url={tile.url} onMissing={() => onMissing(tile)} />
  return blockStyle.map === 'live' ? (
    <NoteBlockLiveMap pins={tile.pins} />
  ) : (
    <PinField pins={tile.pins} color={ink} />
  )
}

const styles = StyleSheet.create({
  row: {
    position: 'absolute',
    inset: INSET,
    flexDirection: 'row',
    alignItems: 'flex-end',
  },
  parted: { gap: GAP },
  // If there isn't enough room, all tiles get narrower.
  slot: { flexShrink: 1 },
  tile: { borderRadius: 2, overflow: 'hidden' },
  // Without a background, a map's dots would look lost next to a picture.
  paper: { ...StyleSheet.absoluteFill, opacity: 0.14 },
})
