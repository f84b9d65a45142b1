import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export const documentStyles = StyleSheet.create({
  /** For content outside list rows, which have their own margins. */
  margins: { marginHorizontal: grid.margin },
  band: { marginTop: space.s5 },
})
