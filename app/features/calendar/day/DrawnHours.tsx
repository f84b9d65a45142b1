import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import type { DaySizes, PlacedSegment, PlacedThing } from './dayLayout'
import { EventBlock } from './EventBlock'
import { HourRules } from './HourRules'
import { NowLine } from './NowLine'
import { TaskChip } from './TaskChip'
import { type CounterScale, type HourHeights, useStretch } from './useStretch'

type Props = {
  segment: PlacedSegment
  heights: HourHeights
  sizes: DaySizes
  /** Null if the current time is outside these hours. */
  nowMinute: number | null
}

/** Consecutive hours with their events and tasks. */
export function DrawnHours({ segment, heights, sizes, nowMinute }: Props) {
  const { stretched, counterScale } = useStretch(heights, segment.hoursAbove)
  const pointsOf = (minutes: number) => (minutes / 60) * heights.hourHeight
  return (
    <Animated.View style={[styles.segment, { top: segment.y, height: segment.height }, stretched]}>
      <HourRules
        segment={segment}
        hourHeight={heights.hourHeight}
        gutter={sizes.gutter}
        counterScale={counterScale}
      />
      <View style={[styles.lanes, { left: sizes.gutter }]}>
        {segment.things.map((thing) => (
          <View
            key={thing.id}
            style={[
              styles.thing,
              {
                top: pointsOf(thing.from - segment.from),
                left: `${(100 * thing.lane) / thing.lanes}%`,
                width: `${100 / thing.lanes}%`,
              },
            ]}
          >
            <Thing
              thing={thing}
              height={pointsOf(thing.to - thing.from)}
              sizes={sizes}
              counterScale={counterScale}
            />
          </View>
        ))}
      </View>
      {nowMinute !== null && (
        <NowLine
          top={pointsOf(nowMinute - segment.from)}
          left={sizes.gutter}
          counterScale={counterScale}
        />
      )}
    </Animated.View>
  )
}

type ThingProps = {
  thing: PlacedThing
  height: number
  sizes: DaySizes
  counterScale: CounterScale
}

function Thing({ thing, height, sizes, counterScale }: ThingProps) {
  // Leave a gap to an event that begins when this one ends.
  const drawnHeight = height - GAP
  if (thing.kind === 'chip') {
    return <TaskChip chip={thing.chip} height={drawnHeight} counterScale={counterScale} />
  }
  // Narrow events show no details, which leaves more lines for their names.
  const hasDetails = height >= sizes.twoLines && thing.lanes < 3
  const lines = Math.floor((height - (hasDetails ? sizes.twoLines : sizes.block)) / sizes.line) + 1
  return (
    <EventBlock
      block={thing.block}
      height={drawnHeight}
      lines={{ name: Math.max(1, lines), hasDetails }}
      counterScale={counterScale}
    />
  )
}

const GAP = 1
const LANE_GAP = 4

const styles = StyleSheet.create({
  segment: { position: 'absolute', left: 0, right: 0, transformOrigin: 'top' },
  // The last lane's gap is outside the edge, so that all lanes have the same width.
  lanes: { position: 'absolute', top: 0, bottom: 0, right: -LANE_GAP, pointerEvents: 'box-none' },
  thing: { position: 'absolute', paddingRight: LANE_GAP },
})
