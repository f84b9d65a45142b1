import { useId } from 'react'
import { Image, StyleSheet, View } from 'react-native'
import Svg, { Defs, Ellipse, RadialGradient, Stop } from 'react-native-svg'
import type { AuraLayer } from './aura'
import { useTheme } from './theme/useTheme'

/** The app's background: a colour or gradient behind everything else on the screen. */
export function Ground() {
  const { aura, color } = useTheme()
  // Browsers look up gradients by id on the whole page, which may show several grounds.
  const id = useId()
  return (
    <View
      aria-hidden
      testID="ground"
      pointerEvents="none"
      style={[styles.fill, { backgroundColor: aura?.base ?? color.ground }]}
    >
      {aura && (
        <>
          <Svg width="100%" height="100%" style={styles.fill}>
            <Glow id={`${id}back`} {...aura.back} />
            <Glow id={`${id}front`} {...aura.front} />
          </Svg>
          <Image
            source={require('./assets/grain.png')}
            resizeMode="repeat"
            style={[styles.fill, styles.grain]}
          />
        </>
      )}
    </View>
  )
}

function Glow({ id, cx, cy, rx, ry, stop, color, alpha }: AuraLayer & { id: string }) {
  return (
    <>
      <Defs>
        <RadialGradient id={id}>
          <Stop offset={0} stopColor={color} stopOpacity={alpha} />
          <Stop offset={stop} stopColor={color} stopOpacity={0} />
        </RadialGradient>
      </Defs>
      <Ellipse
        cx={percent(cx)}
        cy={percent(cy)}
        rx={percent(rx)}
        ry={percent(ry)}
        fill={`url(#${id})`}
      />
    </>
  )
}

function percent(fraction: number): string {
  return `${fraction * 100}%`
}

const styles = StyleSheet.create({
  fill: { position: 'absolute', top: 0, left: 0, right: 0, bottom: 0 },
  grain: { width: '100%', height: '100%', opacity: 0.05 },
})
