import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** The margins of what stands on a document; rows of lists have the same in themselves. */
export const documentStyles = StyleSheet.create({
  margins: { marginHorizontal: grid.margin },
  band: { marginTop: space.s5 },
})
