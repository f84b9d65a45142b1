import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { count } from '@fendles/core/wording/count'
import { AppText } from '@fendles/design'
import { CaretRightIcon, EditIcon, FendlesIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native'
import { fendlePigment } from '../../../../parts/fendles/fendlePigment'
import { type Fendle, useFendleCounts, useFendleTree } from '../../../../parts/fendles/fendleReads'
import type { LevelPaneProps } from '../LevelPaneProps'
import { PanelRow } from './PanelRow'
import { PreviewNotes } from './PreviewNotes'
import { type PanelPaint, panelPaint } from './panelPaint'

/** The others are one tap further, and the notes want room too. */
const MOST_CHILDREN = 3

export type PreviewActions = Pick<
  LevelPaneProps,
  'onExplore' | 'onOpenChild' | 'onOpenContents' | 'onEditFendle'
>

type Props = PreviewActions & {
  fendle: Fendle
  /** For a row that only holds what a search found: the way to it. */
  matchPath: readonly Fendle[] | undefined
  style?: StyleProp<ViewStyle>
}

/** What is in a fendle: its newest notes and the first of its fendles, and the ways to all of them. */
export function FendlePreviewPanel({ fendle, matchPath, style, ...actions }: Props) {
  const { id, name } = fendle
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const theme = useTheme()
  const paint = panelPaint(theme, fendlePigment(tree, id))
  const children = tree.childrenOf(id)
  const found = matchPath?.at(-1)
  const shownChildren = children.filter((child) => child !== found).slice(0, MOST_CHILDREN)
  const noteCount = counts.get(id)
  const notes = noteCount === undefined ? 'Notes' : count(noteCount, 'note')
  return (
    <View testID={`fendle-preview-${id}`} style={[paint.surface, styles.panel, style]}>
      <View style={[styles.top, { borderColor: paint.line }]}>
        <Way
          wording={notes}
          label={`Open ${name}, ${notes}`}
          paint={paint}
          onPress={() => actions.onOpenContents(id)}
        />
        <PlainPressable
          target="glyph"
          aria-label={`Edit ${name}`}
          onPress={() => actions.onEditFendle(id)}
          style={styles.edit}
        >
          <EditIcon color={paint.secondary} size={icon.mark} />
        </PlainPressable>
      </View>
      <View style={styles.middle}>
        {found && (
          <PanelRow
            glyph={SearchIcon}
            title={found.name}
            label={`Go to ${found.name}`}
            paint={paint}
            onPress={() => actions.onOpenChild(found.id)}
          />
        )}
        {shownChildren.map((child) => (
          <PanelRow
            key={child.id}
            glyph={FendlesIcon}
            title={child.name}
            label={`${child.name}, in ${name}`}
            paint={paint}
            onPress={() => actions.onOpenChild(child.id)}
          />
        ))}
        <PreviewNotes fendleId={id} paint={paint} hasFendles={children.length > 0} />
      </View>
      {(children.length > 0 || !isInboxFendle(fendle)) && (
        <View style={[styles.bottom, { borderColor: paint.line }]}>
          <Way
            wording={children.length > 0 ? count(children.length, 'fendle') : 'Add fendles'}
            label={`Look inside ${name}`}
            paint={paint}
            onPress={() => actions.onExplore(id)}
          />
        </View>
      )}
    </View>
  )
}

type WayProps = { wording: string; label: string; paint: PanelPaint; onPress(): void }

function Way({ wording, label, paint, onPress }: WayProps) {
  return (
    <PlainPressable target="row" aria-label={label} onPress={onPress} style={styles.way}>
      <AppText type="subhead" color={paint.ink} numberOfLines={1} style={styles.wayWords}>
        {wording}
      </AppText>
      <CaretRightIcon color={paint.secondary} size={icon.caret} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  panel: { borderRadius: radius.xl, overflow: 'hidden' },
  top: { flexDirection: 'row', alignItems: 'center', borderBottomWidth: StyleSheet.hairlineWidth },
  edit: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
  // A row without room wraps into a second column, out of sight, and isn't cut in the middle.
  middle: {
    flexGrow: 1,
    flexShrink: 1,
    flexWrap: 'wrap',
    overflow: 'hidden',
    paddingTop: space.s1,
  },
  bottom: { borderTopWidth: StyleSheet.hairlineWidth },
  way: {
    flex: 1,
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
    paddingLeft: space.s4,
    paddingRight: space.s3,
  },
  wayWords: { flex: 1 },
})
