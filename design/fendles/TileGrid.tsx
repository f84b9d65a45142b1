import { Children, type ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import { layout } from '../tokens'

/** Tiles in two columns that share the width, whatever it is. */
export function TileGrid({ children }: { children: ReactNode }) {
  return (
    <View style={styles.grid}>
      {Children.map(children, (tile) => (
        <View style={styles.cell}>{tile}</View>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  grid: { flexDirection: 'row', flexWrap: 'wrap', margin: -layout.gridGap / 2 },
  cell: { width: '50%', padding: layout.gridGap / 2 },
})
