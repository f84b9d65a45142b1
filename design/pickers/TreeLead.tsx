import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { grid } from '../grid'

export const CARET_SLOT = 24
const INDENT_PER_DEPTH = 16

export function treeIndent(depth: number): number {
  return grid.margin + depth * INDENT_PER_DEPTH
}

type Props = { depth?: number; square?: StyleProp<ViewStyle> }

/** The start of a row in a tree of fendles: space for the caret, and the fendle's colour. */
export function TreeLead({ depth = 0, square }: Props) {
  return <View style={[styles.square, { marginLeft: treeIndent(depth) + CARET_SLOT }, square]} />
}

const styles = StyleSheet.create({
  square: { width: 8, height: 8, borderRadius: 2, marginRight: 10 },
})
