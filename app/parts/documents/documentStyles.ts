import { grid } from '@fendles/design/grid'
import { space } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'

export const documentStyles = StyleSheet.create({
  /** List rows already include these margins. */
  margins: { marginHorizontal: grid.margin },
  band: { marginTop: space.s5 },
})
