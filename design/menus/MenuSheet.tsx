import { useState } from 'react'
import { Pressable, StyleSheet, View } from 'react-native'
import { AppSheet } from '../sheets/AppSheet'
import { SheetScrollRegion } from '../sheets/SheetScrollRegion'
import { SHEET_MAX_HEIGHT, SHEET_SAFE_BOTTOM } from '../sheets/sheetChrome'
import { useResolvedTheme } from '../theme/useResolvedTheme'
import { layout, radius, space } from '../tokens'
import { AppText } from '../type/AppText'
import { families } from '../type/typography'
import type { MenuForm } from './showChoiceMenu'

type Props = {
  menu: MenuForm
  /** The sheet has closed; called with the chosen row, or with the menu's cancel index. */
  onGone(answer: number): void
}

/** A menu that is open from its first frame on. */
export function MenuSheet({ menu, onGone }: Props) {
  const { title, message, options, destructiveButtonIndex, cancelButtonIndex } = menu
  const { surface, text, danger } = useResolvedTheme()
  const [answer, setAnswer] = useState<number | null>(null)
  return (
    <AppSheet
      visible={answer === null}
      onClose={() => setAnswer(cancelButtonIndex)}
      onDismissed={() => onGone(answer ?? cancelButtonIndex)}
      hideHandle
    >
      <View style={[styles.surface, { backgroundColor: surface.card }]}>
        {(title || message) && (
          <View style={styles.words}>
            {title && (
              <AppText role="heading" style={[styles.title, { color: text.ink }]}>
                {title}
              </AppText>
            )}
            {message && (
              <AppText style={[styles.message, { color: text.secondary }]}>{message}</AppText>
            )}
          </View>
        )}
        <SheetScrollRegion scrolls style={styles.rows}>
          {options.map((label, index) => (
            <Pressable
              // biome-ignore lint/suspicious/noArrayIndexKey: an open menu doesn't change, and labels may repeat.
              key={index}
              role="button"
              onPress={() => setAnswer(index)}
              style={({ pressed }) => [
                styles.row,
                pressed && { backgroundColor: surface.sunkenDeep },
              ]}
            >
              <AppText
                style={[
                  styles.label,
                  { color: destructiveButtonIndex.includes(index) ? danger : text.ink },
                ]}
              >
                {label}
              </AppText>
            </Pressable>
          ))}
        </SheetScrollRegion>
      </View>
    </AppSheet>
  )
}

const styles = StyleSheet.create({
  surface: {
    maxHeight: SHEET_MAX_HEIGHT,
    paddingTop: space.s2,
    paddingBottom: SHEET_SAFE_BOTTOM,
    borderTopLeftRadius: radius.lg,
    borderTopRightRadius: radius.lg,
    overflow: 'hidden',
  },
  words: { paddingHorizontal: layout.gutter, paddingVertical: space.s3, gap: space.s1 },
  title: { fontFamily: families.sansSemiBold, fontSize: 15, lineHeight: 20 },
  message: { fontFamily: families.sans, fontSize: 14, lineHeight: 20 },
  rows: { flexShrink: 1 },
  row: {
    minHeight: layout.rowMin,
    justifyContent: 'center',
    paddingHorizontal: layout.gutter,
    paddingVertical: space.s2,
  },
  label: { fontFamily: families.sans, fontSize: 16, lineHeight: 22 },
})
