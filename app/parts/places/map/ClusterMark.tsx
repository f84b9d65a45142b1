import { AppText } from '@fendles/design'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import Svg, { Circle } from 'react-native-svg'

const SIZE = 36
const RING = 4
const MAX_COLOURS = 4

type Props = {
  count: number
  /** The fendle colour of each pin. Null for pins without one. */
  colours: readonly (string | null)[]
}

export function ClusterMark({ count, colours }: Props) {
  const theme = useTheme()
  const { card, stone, tertiary, ink } = theme.color
  const ring = [...new Set(colours)].map((colour) =>
    colour === null ? tertiary : fendleMark(theme, colour),
  )
  const [single] = ring
  const isPlain = ring.length === 1 && colours[0] !== null
  return (
    <View style={[styles.mark, { backgroundColor: isPlain ? single : stone, borderColor: card }]}>
      {!isPlain && <ArcRing colours={ring} />}
      <AppText
        maxFontSizeMultiplier={1}
        tabular
        color={isPlain ? card : ink}
        style={[styles.count, count > 999 && styles.long]}
      >
        {count}
      </AppText>
    </View>
  )
}

/** Each colour gets an equal part of the ring. If there are too many, a grey part stands for the rest. */
function ArcRing({ colours }: { colours: readonly string[] }) {
  const { tertiary } = useTheme().color
  const shown = colours.slice(0, MAX_COLOURS)
  const arcs = colours.length > MAX_COLOURS ? [...new Set([...shown, tertiary])] : shown
  const radius = (SIZE - RING) / 2
  const circumference = 2 * Math.PI * radius
  const arc = circumference / arcs.length
  return (
    <Svg width={SIZE} height={SIZE} style={styles.ring}>
      {arcs.map((colour, index) => (
        <Circle
          key={colour}
          cx={SIZE / 2}
          cy={SIZE / 2}
          r={radius}
          fill="none"
          stroke={colour}
          strokeWidth={RING}
          strokeDasharray={[arc, circumference - arc]}
          strokeDashoffset={-arc * index}
        />
      ))}
    </Svg>
  )
}

const styles = StyleSheet.create({
  mark: {
    width: SIZE + 4,
    height: SIZE + 4,
    borderRadius: SIZE,
    borderWidth: 2,
    alignItems: 'center',
    justifyContent: 'center',
  },
  ring: { position: 'absolute' },
  count: { fontFamily: families.sansBold, fontSize: 12, lineHeight: 16 },
  long: { fontSize: 10 },
})
