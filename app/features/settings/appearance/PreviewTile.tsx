import { AppText } from '@fendles/design'
import { CheckIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = { label: string; selected: boolean; onPress(): void; children: ReactNode }

export function PreviewTile({ label, selected, onPress, children }: Props) {
  const { accent, onAccent, ink, secondary } = useTheme().color
  return (
    <PlainPressable
      target="chip"
      role="radio"
      aria-checked={selected}
      aria-label={label}
      onPress={onPress}
      style={styles.tile}
    >
      <View style={[styles.ring, { borderColor: selected ? accent : 'transparent' }]}>
        {children}
        {selected && (
          <View style={[styles.check, { backgroundColor: accent }]}>
            <CheckIcon color={onAccent} size={12} />
          </View>
        )}
      </View>
      <AppText type="caption" color={selected ? ink : secondary} numberOfLines={1}>
        {label}
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  tile: { flex: 1, alignItems: 'center', gap: space.s1, borderRadius: radius.md },
  ring: { width: '100%', maxWidth: 112, height: 96, padding: 2, borderWidth: 2, borderRadius: 14 },
  check: {
    position: 'absolute',
    right: 6,
    bottom: 6,
    width: 20,
    height: 20,
    borderRadius: 10,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
