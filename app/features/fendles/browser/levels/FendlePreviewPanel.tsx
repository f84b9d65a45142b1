import { fendlePigment } from '@fendles/app/parts/fendles/fendlePigment'
import { type Fendle, useFendleCounts, useFendleTree } from '@fendles/app/parts/fendles/fendleReads'
import { isInboxFendle } from '@fendles/core/fendles/inboxFendle'
import { count } from '@fendles/core/wording/count'
import { EditIcon, FendlesIcon, SearchIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, ringInside } from '@fendles/design/tokens'
import { type StyleProp, StyleSheet, type ViewStyle } from 'react-native'
import type { LevelPaneProps } from '../LevelPaneProps'
import { PanelFrame, PanelLink } from './PanelFrame'
import { PanelRow } from './PanelRow'
import { PreviewNotes } from './PreviewNotes'
import { panelPaint } from './panelPaint'

/** More children would leave too little room for the notes. The others are shown when the fendle is opened. */
const MAX_CHILDREN = 3

type PreviewActions = Pick<
  LevelPaneProps,
  'onExplore' | 'onOpenChild' | 'onOpenContents' | 'onEditFendle'
>

type Props = PreviewActions & {
  fendle: Fendle
  /** The path to a nested fendle that matches the search, if `fendle` itself doesn't. */
  matchPath: readonly Fendle[] | undefined
  style: StyleProp<ViewStyle>
}

export function FendlePreviewPanel({ fendle, matchPath, style, ...actions }: Props) {
  const { id, name } = fendle
  const { data: tree } = useFendleTree()
  const { data: counts } = useFendleCounts()
  const theme = useTheme()
  const paint = panelPaint(theme, fendlePigment(tree, id))
  const children = tree.childrenOf(id)
  const match = matchPath?.at(-1)
  const shownChildren = children.filter((child) => child !== match).slice(0, MAX_CHILDREN)
  const noteCount = counts.get(id)
  const notes = noteCount === undefined ? 'Notes' : count(noteCount, 'note')
  return (
    <PanelFrame
      paint={paint}
      top={
        <>
          <PanelLink
            wording={notes}
            label={`Open ${name}, ${notes}`}
            paint={paint}
            onPress={() => actions.onOpenContents(id)}
          />
          <PlainPressable
            target="glyph"
            aria-label={`Edit ${name}`}
            onPress={() => actions.onEditFendle(id)}
            style={[styles.edit, { outlineColor: paint.ink }]}
          >
            <EditIcon color={paint.secondary} size={icon.mark} />
          </PlainPressable>
        </>
      }
      bottom={
        (children.length > 0 || !isInboxFendle(fendle)) && (
          <PanelLink
            wording={children.length > 0 ? count(children.length, 'fendle') : 'Add fendles'}
            label={`Look inside ${name}`}
            paint={paint}
            onPress={() => actions.onExplore(id)}
          />
        )
      }
      style={style}
      testID={`fendle-preview-${id}`}
    >
      {match && (
        <PanelRow
          glyph={SearchIcon}
          title={match.name}
          label={`Go to ${match.name}`}
          paint={paint}
          onPress={() => actions.onOpenChild(match.id)}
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
    </PanelFrame>
  )
}

const styles = StyleSheet.create({
  edit: {
    width: 44,
    height: 44,
    alignItems: 'center',
    justifyContent: 'center',
    ...ringInside,
  },
})
