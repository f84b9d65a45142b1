import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  color: string
  offset?: number
  radius?: number
  children: ReactNode
}

export function HardShadow({ color, offset = 2, radius = 4, children }: Props) {
  const shape = { backgroundColor: color, borderRadius: radius, top: offset, left: offset }
  return (
    <View>
      <View style={[styles.shadow, shape, { bottom: -offset, right: -offset }]} />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ shadow: { position: 'absolute', pointerEvents: 'none' } })
