import type { ReactNode } from 'react'
import { ScrollView, StyleSheet } from 'react-native'
import type { DesignTheme } from '../theme/designTheme'
import { layout, space } from '../tokens'

type Props = { theme: DesignTheme; children: ReactNode; testID?: string }

/** A row of chips that scrolls sideways. */
export function ChipLane({ children, testID }: Props) {
  return (
    <ScrollView
      horizontal
      showsHorizontalScrollIndicator={false}
      testID={testID}
      contentContainerStyle={styles.row}
    >
      {children}
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2, paddingRight: layout.gutter },
})
