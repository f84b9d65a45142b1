import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import { SideStrip } from '../lists/SideStrip'
import { layout, space } from '../tokens'

type Props = { children: ReactNode; testID?: string }

export function ChipLane({ children, testID }: Props) {
  return (
    <SideStrip testID={testID} style={styles.lane} contentContainerStyle={styles.row}>
      {children}
    </SideStrip>
  )
}

const REACH = 6

const styles = StyleSheet.create({
  // Extra space, so that the touch areas of chips and the focus ring of the first one aren't clipped.
  lane: { marginVertical: -REACH, marginLeft: -REACH },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingVertical: REACH,
    paddingLeft: REACH,
    paddingRight: layout.gutter,
  },
})
