import { ChipLane } from '@fendles/design/chips/ChipLane'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** Chips that scroll out of sight at the edges of the screen, not at those of its text. */
export function EdgeLane({ children }: { children: ReactNode }) {
  return (
    <View style={styles.lane}>
      <ChipLane>
        <View style={styles.start} />
        {children}
      </ChipLane>
    </View>
  )
}

const styles = StyleSheet.create({
  lane: { marginHorizontal: -layout.gutter },
  // The first chip keeps its distance from it.
  start: { width: layout.gutter - space.s2 },
})
