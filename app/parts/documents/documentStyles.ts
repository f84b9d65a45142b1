import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export const documentStyles = StyleSheet.create({
  /** The page margins of a document. List rows already include them. */
  margins: { marginHorizontal: grid.margin },
  band: { marginTop: space.s5 },
})
