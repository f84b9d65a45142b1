import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'

export function SessionLine({ phase }: { phase: 'listening' | 'ending' }) {
  const { accent } = useTheme().color
  const seconds = useSecondsShown()
  const label = phase === 'ending' ? 'Writing the last words' : 'Listening'
  return (
    <View style={styles.line}>
      <Animated.View style={[styles.dot, { backgroundColor: accent }, useWorkingBreath(true)]} />
      <AppText type="footnote" role="status">
        {label}
      </AppText>
      {/* Hidden from screen readers, which would announce every second. */}
      {phase === 'listening' && (
        <AppText type="footnote" aria-hidden tabular style={styles.clock}>
          {SEPARATOR.trimStart()}
          {formatClock(seconds)}
        </AppText>
      )}
    </View>
  )
}

function useSecondsShown(): number {
  const [seconds, setSeconds] = useState(0)
  useEffect(() => {
    const ticking = setInterval(() => setSeconds((previous) => previous + 1), 1000)
    return () => clearInterval(ticking)
  }, [])
  return seconds
}

const styles = StyleSheet.create({
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  dot: { width: 6, height: 6, borderRadius: 3 },
  clock: { marginLeft: -space.s1 },
})
