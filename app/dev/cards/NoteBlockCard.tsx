import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { onPigment } from '@fendles/design/pigments'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { BlockTiles } from './BlockTiles'
import type { BlockStyle } from './blockStyle'
import { CardPress } from './CardPress'
import { KindMark } from './KindMark'
import { MetaOrWork } from './MetaOrWork'
import { type BlockTile, noteBlockContent } from './noteBlockContent'
import { metaWithTasks, type NoteCardSample, spokenNoteCard } from './noteCardSample'

const BLOCK_HEIGHT = 108
const MARK = 26

type Props = { sample: NoteCardSample; blockStyle: BlockStyle }

/** A card with a coloured block that shows pictures and places. The text is below it. */
export function NoteBlockCard({ sample, blockStyle }: Props) {
  const content = noteBlockContent(sample)
  const tiles = blockStyle.treatment === 'one' ? content.slice(0, 1) : content
  return (
    <CardPress
      sample={sample}
      label={spokenNoteCard(sample, spokenTiles(tiles))}
      surface={(isPressed) => [styles.card, isPressed && styles.pressed]}
    >
      <Block sample={sample} tiles={tiles} blockStyle={blockStyle} />
      <AppText type="name" numberOfLines={2}>
        {sample.title}
      </AppText>
      <MetaOrWork sample={sample} meta={metaWithTasks(sample)} />
    </CardPress>
  )
}

function Block({ sample, tiles, blockStyle }: Props & { tiles: readonly BlockTile[] }) {
  const { color } = useTheme()
  const [missing, setMissing] = useState<readonly string[]>([])
  const shown = tiles.filter(({ key }) => !missing.includes(key))
  const { pigment, subject } = sample
  const ink = pigment ? onPigment.glyph : color.secondary
  return (
    <View style={[styles.block, { backgroundColor: pigment?.fill ?? color.well }]}>
      {shown.length === 0 && <KindMark kind={subject.kind} color={ink} size={MARK} />}
      <BlockTiles
        tiles={shown}
        blockStyle={blockStyle}
        height={BLOCK_HEIGHT}
        ink={ink}
        onMissing={({ key }) => setMissing((keys) => [...keys, key])}
      />
    </View>
  )
}

function spokenTiles(tiles: readonly BlockTile[]): string[] {
  const pictures = tiles.filter(({ kind }) => kind === 'picture').length
  const maps = tiles.flatMap((tile) =>
    tile.kind === 'map' ? `a map of ${count(tile.pins.length, 'place')}` : [],
  )
  return pictures > 0 ? [count(pictures, 'picture'), ...maps] : maps
}

const styles = StyleSheet.create({
  card: { gap: 5 },
  pressed: { opacity: 0.9 },
  block: {
    height: BLOCK_HEIGHT,
    borderRadius: 4,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
})
