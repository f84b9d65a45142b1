import type { FendleTree } from '@fendles/core/fendles/fendleTree'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { fendlePigment } from '../../../../parts/fendles/fendlePigment'
import type { Fendle } from '../../../../parts/fendles/fendleReads'
import { ROW_LEFT } from '../browserColumns'
import { fendleNameType } from './fendleNameType'
import { RowMetrics } from './RowMetrics'
import { tabStop } from './rowKeys'

const HOLD_MS = 500
const MARKER_WIDTH = 4

export type FendleRowProps = {
  fendle: Fendle
  tree: FendleTree<Fendle>
  noteCount: number | undefined
  /** For a row that only holds what a search found: the way to it. */
  matchPath: readonly Fendle[] | undefined
  isSelected: boolean
  /** Of the row's content. */
  width: number
  onSelect(id: string): void
  onEdit(id: string): void
  style: StyleProp<ViewStyle>
}

/** A fendle of a level, with its name as large as there is room for. */
export function FendleRow({ fendle, tree, isSelected, width, style, ...props }: FendleRowProps) {
  const { id, name, icon } = fendle
  const { color } = useTheme()
  const childCount = tree.childrenOf(id).length
  const label = icon ? `${icon} ${name}` : name
  const room = width - MARKER_WIDTH - space.s2
  const marker = fendlePigment(tree, id)?.fill ?? color.ink
  return (
    <PlainPressable
      {...tabStop(isSelected)}
      target="row"
      aria-label={spokenRow({ ...props, name, childCount })}
      aria-current={isSelected}
      accessibilityState={{ selected: isSelected }}
      onPress={() => props.onSelect(id)}
      onLongPress={() => props.onEdit(id)}
      delayLongPress={HOLD_MS}
      testID={`fendle-row-${id}`}
      style={[styles.row, style]}
    >
      <View style={[styles.marker, isSelected && { backgroundColor: marker }]} />
      <View style={[styles.words, { width: room }]}>
        <AppText
          numberOfLines={2}
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          color={isSelected ? color.ink : color.secondary}
          style={[fendleNameType(label, room), isSelected && styles.selected]}
        >
          {label}
        </AppText>
        <RowMetrics noteCount={props.noteCount} childCount={childCount} />
      </View>
    </PlainPressable>
  )
}

type Spoken = Pick<FendleRowProps, 'noteCount' | 'matchPath'> & { name: string; childCount: number }

/** "Trips, 12 notes, 3 fendles". */
function spokenRow({ name, noteCount, childCount, matchPath }: Spoken): string {
  const holds = [
    noteCount !== undefined && count(noteCount, 'note'),
    childCount > 0 && count(childCount, 'fendle'),
    matchPath && `matching ${matchPath.map((step) => step.name).join(', ')}`,
  ]
  return [name, ...holds].filter(Boolean).join(', ')
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2, paddingLeft: ROW_LEFT },
  marker: { width: MARKER_WIDTH, height: 32, borderRadius: MARKER_WIDTH / 2 },
  words: { gap: space.s1 },
  selected: { fontFamily: families.chivoMedium },
})
