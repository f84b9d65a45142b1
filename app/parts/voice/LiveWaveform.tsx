import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { useTheme } from '@fendles/design/theme/useTheme'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated'
import { WAVEFORM } from './player/waveformBars'

const STEP_MS = 90
/** With reduced motion, the bars change rarely but still show that sound is being recorded. */
const CALM_STEP_MS = 900

type Props = { subscribeLevel(listener: (level: number) => void): () => void }

export function LiveWaveform({ subscribeLevel }: Props) {
  const [barCount, setBarCount] = useState(0)
  const stepMs = useReducedMotion() ? CALM_STEP_MS : STEP_MS
  const levels = useSharedValue<number[]>([])

  useEffect(() => {
    let loudest = 0
    const stop = subscribeLevel((level) => {
      loudest = Math.max(loudest, level)
    })
    const timer = setInterval(() => {
      levels.set([...levels.get().slice(1 - barCount), loudest])
      loudest = 0
    }, stepMs)
    return () => {
      clearInterval(timer)
      stop()
    }
  }, [subscribeLevel, levels, barCount, stepMs])

  return (
    <View
      aria-hidden
      style={styles.track}
      onLayout={({ nativeEvent }) =>
        setBarCount(Math.floor(nativeEvent.layout.width / (WAVEFORM.barWidth + WAVEFORM.gap)))
      }
    >
      {Array.from({ length: barCount }, (_, fromRight) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a bar is identified by its position
        <Bar key={fromRight} levels={levels} fromRight={fromRight} />
      ))}
    </View>
  )
}

function Bar({ levels, fromRight }: { levels: SharedValue<number[]>; fromRight: number }) {
  const { accent } = useTheme().color
  const height = useAnimatedStyle(() => ({
    height: Math.max(WAVEFORM.barWidth, (levels.get().at(-1 - fromRight) ?? 0) * WAVEFORM.height),
  }))
  return <Animated.View style={[styles.bar, { backgroundColor: accent }, height]} />
}

const styles = StyleSheet.create({
  track: {
    flex: 1,
    height: WAVEFORM.height,
    flexDirection: 'row-reverse',
    alignItems: 'center',
    gap: WAVEFORM.gap,
    overflow: 'hidden',
  },
  bar: { width: WAVEFORM.barWidth, borderRadius: WAVEFORM.barWidth / 2 },
})
