import type { NoteHit } from '@fendles/client/search/searchAnswer'
import { spoken } from '@fendles/core/wording/spoken'
import { AppText } from '@fendles/design'
import { useContextMenu } from '@fendles/design/menus/useContextMenu'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { FENDLE_SQUARE } from '@fendles/design/rows/denseRowLayout'
import { RowSeparator } from '@fendles/design/rows/RowSeparator'
import {
  useListSelecting,
  useListSelectionEntry,
} from '@fendles/design/selection/listSelectionContext'
import { SelectableRow } from '@fendles/design/selection/SelectableRow'
import { fendleMark } from '@fendles/design/theme/fendleMark'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useRef } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { fendlePigment } from '../../parts/fendles/fendlePigment'
import { useEveryFendle } from '../../parts/sharing/everyFendle'
import { MarkedText } from './MarkedText'
import { sourceLabel } from './sourceLabel'

type Props = { note: NoteHit; onPress(): void }

export function ResultRow({ note, onPress }: Props) {
  const { id, title, titleHighlights, snippet, highlights, fendleId } = note
  const theme = useTheme()
  const { color } = theme
  const { data: fendles } = useEveryFendle()
  const select = useListSelectionEntry()
  const isSelecting = useListSelecting()
  const row = useRef<HostInstance>(null)
  // The search page has no button that starts a selection, and only a finger or a mouse can hold a row.
  useContextMenu(row, select && !isSelecting ? { isOpen: false, open: () => select(id) } : null)
  const pigment = fendleId ? fendlePigment(fendles, fendleId) : null
  const source = sourceLabel(note)
  const hasEvidence = highlights.length > 0 || source !== null
  return (
    <View ref={row}>
      <SelectableRow id={id} label={title} cardPadding={layout.cardPadding}>
        <PlainPressable
          target="row"
          role="link"
          aria-label={spoken([title, source, hasEvidence && snippet])}
          onPress={onPress}
          onLongPress={select ? () => select(id) : undefined}
          testID={`found-note-${id}`}
          style={styles.row}
        >
          <View style={styles.text}>
            <MarkedText type="name" text={title} marks={titleHighlights} numberOfLines={2} />
            {source && (
              <AppText type="caption" color={color.secondary}>
                {source}
              </AppText>
            )}
            {snippet !== '' && snippet !== title && (
              <MarkedText
                type="footnote"
                color={color.secondary}
                text={snippet}
                marks={highlights}
                numberOfLines={hasEvidence ? 2 : 1}
              />
            )}
          </View>
          {pigment && (
            <View style={[styles.fendle, { backgroundColor: fendleMark(theme, pigment.fill) }]} />
          )}
          <RowSeparator color={color.hairline} left={0} right={0} />
        </PlainPressable>
      </SelectableRow>
    </View>
  )
}

const styles = StyleSheet.create({
  row: {
    minHeight: layout.rowDense,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingVertical: space.s3,
  },
  text: { flex: 1, gap: 2 },
  fendle: {
    width: FENDLE_SQUARE.size,
    height: FENDLE_SQUARE.size,
    borderRadius: FENDLE_SQUARE.radius,
  },
})
