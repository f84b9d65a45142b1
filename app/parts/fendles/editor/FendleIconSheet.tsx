import { FENDLE_ICONS } from '@fendles/core/fendles/fendleIcons'
import { AppText, SheetShell } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { Fendle } from '../fendleReads'
import { NothingChosenRow } from './NothingChosenRow'
import { useEditFendle } from './useEditFendle'

type Props = { fendle: Fendle; visible: boolean; onClose(): void }

export function FendleIconSheet({ fendle, visible, onClose }: Props) {
  const { setIcon } = useEditFendle()
  const choose = (emoji: string | null) => {
    onClose()
    if (emoji !== fendle.icon) void setIcon(fendle, emoji)
  }
  return (
    <AppSheet
      visible={visible}
      onClose={onClose}
      backdropAccessibilityLabel="Close the icon picker"
    >
      <SheetShell variant="editor" title="Icon" testID="fendle-icon">
        <View role="radiogroup" aria-label="Icon" style={styles.grid}>
          {FENDLE_ICONS.map(({ emoji, label }) => (
            <Choice
              key={emoji}
              emoji={emoji}
              label={label}
              chosen={fendle.icon === emoji}
              onPress={() => choose(emoji)}
            />
          ))}
        </View>
        <NothingChosenRow title="No icon" chosen={!fendle.icon} onPress={() => choose(null)} />
      </SheetShell>
    </AppSheet>
  )
}

type ChoiceProps = { emoji: string; label: string; chosen: boolean; onPress(): void }

function Choice({ emoji, label, chosen, onPress }: ChoiceProps) {
  const { accent, accentSoft, well } = useTheme().color
  const colors = chosen
    ? { backgroundColor: accentSoft, borderColor: accent }
    : { backgroundColor: well, borderColor: well }
  return (
    <View style={styles.cell}>
      <PlainPressable
        target="chip"
        role="radio"
        aria-checked={chosen}
        aria-label={label}
        onPress={onPress}
        style={[styles.choice, colors]}
      >
        <AppText style={styles.emoji}>{emoji}</AppText>
      </PlainPressable>
    </View>
  )
}

const HALF_GAP = space.s1

const styles = StyleSheet.create({
  grid: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    margin: layout.gutter - HALF_GAP,
  },
  cell: { width: `${100 / 6}%`, padding: HALF_GAP },
  choice: {
    minHeight: 48,
    borderWidth: 2,
    borderRadius: radius.md,
    alignItems: 'center',
    justifyContent: 'center',
  },
  emoji: { fontSize: 22, lineHeight: 28 },
})
