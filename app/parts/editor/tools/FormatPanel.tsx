import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { AppText } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import {
  ChecklistIcon,
  ClearIcon,
  CodeBlockIcon,
  CodeIcon,
  IndentIcon,
  LinkIcon,
  ListViewIcon,
  NumberedListIcon,
  OutdentIcon,
  QuoteIcon,
  RedoIcon,
  UndoIcon,
} from '@fendles/design/glyphs/icons'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { commandState, type FormatState, mayLink } from './formatState'
import { PanelButton } from './PanelButton'
import { COMMON_FORMATS, type FormatGlyph } from './wordMarks'

type Props = {
  state: FormatState
  /** The height of the keyboard that the panel replaces, if there was one. */
  minHeight: number
  onHeight(height: number): void
  onCommand(command: FormatCommand): void
  onLink(): void
  onMore(): void
  onClose(): void
}

export function FormatPanel({ state, minHeight, onHeight, onCommand, ...props }: Props) {
  const { sheet } = useTheme()
  const { bottom } = useSafeAreaInsets()
  const window = useWindowDimensions()
  const button = (command: FormatCommand) => ({
    ...commandState(command, state),
    onPress: () => onCommand(command),
  })
  return (
    <View
      role="group"
      aria-label="Format"
      onLayout={({ nativeEvent }) => onHeight(nativeEvent.layout.height)}
      {...keepTextFocus}
      style={[
        styles.panel,
        sheet.shadow,
        {
          backgroundColor: sheet.backgroundColor,
          borderColor: sheet.borderColor,
          borderTopWidth: sheet.borderWidth,
          minHeight,
          maxHeight: window.height * MAX_WINDOW_SHARE,
          paddingBottom: bottom,
        },
      ]}
      testID="format-panel"
    >
      <View style={styles.header}>
        <AppText type="headline" role="heading" numberOfLines={1} style={styles.title}>
          Format
        </AppText>
        <GlyphButton glyph={UndoIcon} {...button('history.undo')} />
        <GlyphButton glyph={RedoIcon} {...button('history.redo')} />
        <GlyphButton label="Close" glyph={ClearIcon} onPress={props.onClose} />
      </View>
      <ScrollView
        alwaysBounceVertical={false}
        keyboardShouldPersistTaps="always"
        contentContainerStyle={styles.rows}
      >
        <View style={[styles.row, styles.wrapping]}>
          {STYLES.map((pair) => (
            <View key={pair[0].command} style={[styles.row, styles.pair]}>
              {pair.map(({ command, type }) => (
                <PanelButton key={command} {...button(command)}>
                  <AppText type={type} numberOfLines={1} style={styles.word}>
                    {button(command).label}
                  </AppText>
                </PanelButton>
              ))}
            </View>
          ))}
        </View>
        <View style={styles.row}>
          {MARKS.map(({ command, glyph }) => (
            <PanelButton key={command} glyph={glyph} {...button(command)} />
          ))}
        </View>
        <View style={styles.row}>
          {BLOCKS.map(({ command, glyph }) => (
            <PanelButton key={command} glyph={glyph} {...button(command)} />
          ))}
          <PanelButton
            label="Link"
            glyph={LinkIcon}
            isActive={state.href !== null}
            isDisabled={!mayLink(state)}
            onPress={props.onLink}
          />
        </View>
        <View style={styles.row}>
          <PanelButton glyph={OutdentIcon} {...button('list.outdent')} />
          <PanelButton glyph={IndentIcon} {...button('list.indent')} />
          <PanelButton label="More formatting" onPress={props.onMore}>
            <AppText type="subhead">More formatting</AppText>
          </PanelButton>
        </View>
      </ScrollView>
    </View>
  )
}

/** Leaves space above to see the text being formatted. */
const MAX_WINDOW_SHARE = 0.55

type Style = { command: FormatCommand; type: TextStyleName }

/** With large text, the second pair moves below the first, so that no style is alone in a row. */
const STYLES: readonly [Style, Style][] = [
  [
    { command: 'style.title', type: 'headline' },
    { command: 'style.heading', type: 'name' },
  ],
  [
    { command: 'style.subheading', type: 'subhead' },
    { command: 'style.body', type: 'callout' },
  ],
]

const MARKS: readonly FormatGlyph[] = [...COMMON_FORMATS, { command: 'mark.code', glyph: CodeIcon }]

const BLOCKS: readonly FormatGlyph[] = [
  { command: 'list.bulleted', glyph: ListViewIcon },
  { command: 'list.numbered', glyph: NumberedListIcon },
  { command: 'list.checklist', glyph: ChecklistIcon },
  { command: 'block.quote', glyph: QuoteIcon },
  { command: 'style.monospace', glyph: CodeBlockIcon },
]

const styles = StyleSheet.create({
  panel: { ...screenColumn, borderTopLeftRadius: radius.lg, borderTopRightRadius: radius.lg },
  header: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingLeft: layout.gutter,
    paddingRight: space.s1,
    paddingTop: space.s1,
  },
  title: { flex: 1 },
  rows: { gap: space.s2, paddingHorizontal: layout.gutter, paddingBottom: space.s4 },
  row: { flexDirection: 'row', gap: space.s2 },
  wrapping: { flexWrap: 'wrap' },
  pair: { flexGrow: 1 },
  word: { paddingHorizontal: space.s1 },
})
