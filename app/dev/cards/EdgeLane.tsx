import { ChipLane } from '@fendles/design/chips/ChipLane'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** A row of chips that scrolls up to the edges of the screen, beyond the margins of the text. */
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
  // The space between the edge and the first chip.
  start: { width: layout.gutter - space.s2 },
})
