import { count } from '@fendles/core/wording/count'
import { CapturePlusIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { LevelPaneProps } from '../LevelPaneProps'
import { SharedWithMeRow } from '../SharedWithMeRow'
import { FooterText } from './FooterText'
import { UnfiledFooterRow } from './UnfiledFooterRow'

type Props = Pick<LevelPaneProps, 'level' | 'onToggleEmptyFold' | 'onCreateFendle'>

export function LevelFooter({ level, onToggleEmptyFold, onCreateFendle }: Props) {
  const { color } = useTheme()
  const { emptyFold } = level
  const empty = count(emptyFold.count, 'empty fendle')
  return (
    <View style={styles.footer}>
      {level.parentId === null && level.query.trim() === '' && <UnfiledFooterRow />}
      {emptyFold.count > 0 && (
        <PlainPressable
          target="row"
          aria-expanded={emptyFold.isOpen}
          aria-label={empty}
          onPress={onToggleEmptyFold}
          style={styles.row}
        >
          <FooterText text={emptyFold.isOpen ? 'Hide empty fendles' : empty} />
        </PlainPressable>
      )}
      {level.query.trim() === '' && (
        <>
          <View style={[styles.line, { backgroundColor: color.hairline }]} />
          <PlainPressable
            target="row"
            onPress={onCreateFendle}
            testID="new-fendle"
            style={styles.row}
          >
            <CapturePlusIcon color={color.secondary} size={icon.row} />
            <FooterText text="New fendle" />
          </PlainPressable>
          {level.parentId === null && (
            <>
              <View style={[styles.line, { backgroundColor: color.hairline }]} />
              <SharedWithMeRow />
            </>
          )}
        </>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  footer: { paddingHorizontal: layout.gutter },
  row: { minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: space.s2 },
  line: { height: StyleSheet.hairlineWidth },
})
