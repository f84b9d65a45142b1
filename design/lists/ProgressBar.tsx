import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme/useTheme'

export function ProgressBar({ fraction }: { fraction: number }) {
  const { well, accent } = useTheme().color
  if (!(fraction > 0)) return null
  const percent = Math.round(Math.min(1, fraction) * 100)
  return (
    <View
      accessible
      role="progressbar"
      aria-label="Progress"
      aria-valuenow={percent}
      aria-valuemin={0}
      aria-valuemax={100}
      style={[styles.track, { backgroundColor: well }]}
    >
      <View style={[styles.fill, { backgroundColor: accent, width: `${percent}%` }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  track: { height: 2 },
  fill: { height: '100%' },
})
