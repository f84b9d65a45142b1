import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { space } from '@fendles/design/tokens'
import { useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { clockNow } from '../../base/platform/clock/clock'
import type { BlockStyle } from './blockStyle'
import { harnessSet, type TimedBlocks } from './harnessSet'
import { NoteBlockCard } from './NoteBlockCard'
import type { NoteCardSample } from './noteCardSample'

const LENGTH = 40

type Props = { samples: readonly NoteCardSample[]; blocks: TimedBlocks }

/** Draws many blocks at once and shows how long it took until the last one was laid out. */
export function TimingSet({ samples, blocks }: Props) {
  const set = harnessSet(samples, { blocks, length: LENGTH })
  const { tookMs, markLaidOut } = useBuildClock(set.length)
  const blockStyle: BlockStyle = {
    treatment: 'tile',
    map: blocks === 'live-maps' ? 'live' : 'dots',
  }
  const wanted = blocks === 'pictures' ? 'pictures' : 'places'
  if (set.length === 0) return <AppText type="callout">{`No note here has ${wanted}.`}</AppText>
  const blocksWording = count(set.length, 'block')
  return (
    <View style={styles.set}>
      <AppText type="headline" tabular testID="build-clock">
        {tookMs === null ? `Laying out ${blocksWording}…` : `${blocksWording} in ${tookMs} ms`}
      </AppText>
      {set.map((sample, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same notes are repeated
        <View key={index} onLayout={() => markLaidOut(index)}>
          <NoteBlockCard sample={sample} blockStyle={blockStyle} />
        </View>
      ))}
    </View>
  )
}

function useBuildClock(rows: number) {
  const [begun] = useState(clockNow)
  const laidOut = useRef(new Set<number>())
  const [tookMs, setTookMs] = useState<number | null>(null)
  const markLaidOut = (row: number) => {
    laidOut.current.add(row)
    // Keep the first result, because rows are laid out again whenever the window changes.
    if (laidOut.current.size === rows) setTookMs((took) => took ?? clockNow() - begun)
  }
  return { tookMs, markLaidOut }
}

const styles = StyleSheet.create({ set: { gap: space.s5 } })
