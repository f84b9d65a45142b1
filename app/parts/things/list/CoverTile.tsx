import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useRowMenuPress } from '@fendles/design/motion/useRowMenuPress'
import { FENDLE_SQUARE } from '@fendles/design/rows/denseRowLayout'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useLargeText } from '@fendles/design/type/useLargeText'
import type { ReactElement, ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  id: string
  title: string
  isTitleOnCover?: boolean
  lines: readonly (string | null | undefined)[]
  /** The colour of the thing's fendle. */
  colour: string | null
  /** Read by screen readers in addition to the title and lines. */
  state?: string | null
  cover: ReactElement
  foot?: ReactNode
  onPress(): void
}

export function CoverTile({ foot, ...tile }: Props) {
  return (
    <SelectableRow id={tile.id} label={tile.title} overlay>
      <TileBody {...tile} />
      {foot}
    </SelectableRow>
  )
}

function TileBody({ id, title, isTitleOnCover = false, lines, colour, ...tile }: Props) {
  const { state, cover, onPress } = tile
  const { tertiary } = useTheme().color
  const linesPerFact = useLargeText() ? 2 : 1
  const words = lines.filter((line) => !!line)
  // The square in the fendle's colour is at the end of the first line. Without text, it needs an empty line.
  const shown = words.length === 0 && colour ? [''] : words
  return (
    <PlainPressable
      target="row"
      onPress={onPress}
      {...useRowMenuPress()}
      aria-label={[title, ...words, state].filter(Boolean).join(', ')}
      testID={`thing-row-${id}`}
      style={styles.tile}
    >
      {cover}
      {!isTitleOnCover && (
        <AppText type="footnote" numberOfLines={2}>
          {title}
        </AppText>
      )}
      {shown.map((line, index) => (
        <View key={line} style={styles.line}>
          {line !== '' && (
            <AppText
              type="caption"
              color={tertiary}
              numberOfLines={linesPerFact}
              style={styles.text}
            >
              {line}
            </AppText>
          )}
          {index === 0 && colour && <View style={[styles.square, { backgroundColor: colour }]} />}
        </View>
      ))}
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  // Inside the tile, the cover would hide the focus ring.
  tile: { gap: 2, outlineOffset: 2 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s2, minHeight: space.s4 },
  text: { flexShrink: 1 },
  square: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
  },
})
