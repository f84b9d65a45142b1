import { StyleSheet, View } from 'react-native'
import { LEADING_SLOT } from '../rows/denseRowLayout'
import { useTheme } from '../theme/useTheme'
import { radius } from '../tokens'

export const SELECTION_CIRCLE = {
  size: LEADING_SLOT.size,
  ring: 1.25,
  radius: radius.pill,
  check: { longLeg: 8, shortLeg: 5, stroke: 1.5 },
}

export function SelectionCircle({ selected }: { selected: boolean }) {
  const { color } = useTheme()
  return (
    <View aria-hidden style={[styles.circle, { borderColor: color.secondary }]}>
      {selected && (
        <View style={[styles.disc, { backgroundColor: color.ink }]}>
          <View style={[styles.check, { borderColor: color.card }]} />
        </View>
      )}
    </View>
  )
}

const { size, ring, check } = SELECTION_CIRCLE

const styles = StyleSheet.create({
  circle: { width: size, height: size, borderRadius: SELECTION_CIRCLE.radius, borderWidth: ring },
  disc: {
    position: 'absolute',
    // Covers the ring instead of lying inside it.
    inset: -ring,
    borderRadius: SELECTION_CIRCLE.radius,
    alignItems: 'center',
    justifyContent: 'center',
  },
  check: {
    width: check.longLeg,
    height: check.shortLeg,
    borderLeftWidth: check.stroke,
    borderBottomWidth: check.stroke,
    transform: [{ translateY: -1 }, { rotate: '-45deg' }],
  },
})
