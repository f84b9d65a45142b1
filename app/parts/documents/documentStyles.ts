import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

/** The page margins of a document. List rows already include them. */
export const documentStyles = StyleSheet.create({
  margins: { marginHorizontal: grid.margin },
  band: { marginTop: space.s5 },
})
