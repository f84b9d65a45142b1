import { ChipLane } from '@fendles/design/chips/ChipLane'
import { layout, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

/** A row of chips that scrolls across the whole width of the screen, including the margins. */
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
  // This spacer and the gap after it are as wide as the page's margin, so the first chip lines up with the text.
  start: { width: layout.gutter - space.s2 },
})
