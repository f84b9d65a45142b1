import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { size } from '../tokens'

type Props = { color: string; diameter?: number; idle?: boolean; children: ReactNode }

export function GlyphDisc({ color, diameter = size.control, idle = false, children }: Props) {
  const shape = { width: diameter, height: diameter, borderRadius: diameter / 2 }
  return (
    <View style={[styles.disc, shape, { backgroundColor: color }, idle && styles.idle]}>
      {children}
    </View>
  )
}

const styles = StyleSheet.create({
  disc: { alignItems: 'center', justifyContent: 'center' },
  idle: { opacity: 0.4 },
})
