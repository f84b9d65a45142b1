import { openEvent } from '@fendles/app/base/frame/navigation/openEvent'
import { eventColours } from '@fendles/design/colour/eventColours'
import { HoldMenu } from '@fendles/design/menus/HoldMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { DayText } from './DayText'
import { useDayActions } from './dayActions'
import type { DayBlock } from './dayPage'
import type { CounterScale } from './useStretch'

type Props = {
  block: DayBlock
  height: number
  lines: { name: number; hasDetails: boolean }
  counterScale: CounterScale
}

export function EventBlock({ block, height, lines, counterScale }: Props) {
  const { eventMenu } = useDayActions()
  const { event } = block
  return (
    <HoldMenu hasSurface label={event.name} actions={eventMenu(event)}>
      <Face block={block} height={height} lines={lines} counterScale={counterScale} />
    </HoldMenu>
  )
}

function Face({ block, height, lines, counterScale }: Props) {
  const { event, subLine, spokenLabel, continuesFromPrevious, continuesToNext } = block
  const { fill, ink } = eventColours(useTheme(), event.colour)
  return (
    <PlainPressable
      {...useRowMenuPress()}
      target="row"
      role="link"
      aria-label={spokenLabel}
      onPress={() => openEvent(event)}
      testID={`event-${event.id}`}
      style={[
        styles.block,
        { height, backgroundColor: fill },
        continuesFromPrevious && styles.fromPrevious,
        continuesToNext && styles.toNext,
      ]}
    >
      <View style={[styles.edge, { backgroundColor: ink }]} />
      <Animated.View style={[styles.text, lines.hasDetails && styles.severalLines, counterScale]}>
        <DayText kind="event" color={ink} lines={lines.name}>
          {event.name}
        </DayText>
        {lines.hasDetails && (
          <DayText kind="aboutEvent" color={ink}>
            {subLine}
          </DayText>
        )}
      </Animated.View>
    </PlainPressable>
  )
}

const EDGE = 3

const styles = StyleSheet.create({
  block: { flexDirection: 'row', overflow: 'hidden', borderRadius: radius.sm },
  fromPrevious: { borderTopLeftRadius: 0, borderTopRightRadius: 0 },
  toNext: { borderBottomLeftRadius: 0, borderBottomRightRadius: 0 },
  edge: { width: EDGE },
  text: {
    flex: 1,
    paddingHorizontal: space.s2 - EDGE + 1,
    paddingTop: 1,
    transformOrigin: 'top',
  },
  severalLines: { paddingTop: 3 },
})
