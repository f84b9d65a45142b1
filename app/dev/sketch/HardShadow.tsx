import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  color: string
  /** How far right and down it falls. */
  offset?: number
  radius?: number
  children: ReactNode
}

/** A solid shadow, as of a pen that went around twice. */
export function HardShadow({ color, offset = 2, radius = 4, children }: Props) {
  const place = { backgroundColor: color, borderRadius: radius, top: offset, left: offset }
  return (
    <View>
      <View style={[styles.shadow, place, { bottom: -offset, right: -offset }]} />
      {children}
    </View>
  )
}

const styles = StyleSheet.create({ shadow: { position: 'absolute', pointerEvents: 'none' } })
