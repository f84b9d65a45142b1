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

const REACH = space.s2

const styles = StyleSheet.create({
  // Larger than the chips, so that their touch areas and the first one's focus ring aren't clipped.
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
