import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import type { ReactNode } from 'react'
import { StyleSheet, View, type ViewStyle } from 'react-native'
import { HardShadow } from './HardShadow'
import { type SketchTheme, useTheme } from './useTheme'

const RADIUS = 4

type Props = {
  variant?: keyof typeof LOOKS
  onPress?(): void
  accessibilityLabel?: string
  children: ReactNode
}

export function SketchCard({ variant = 'default', onPress, accessibilityLabel, children }: Props) {
  const { shadow, ...look } = LOOKS[variant](useTheme())
  const style = [styles.card, look]
  const card = onPress ? (
    <PlainPressable target="row" onPress={onPress} aria-label={accessibilityLabel} style={style}>
      {children}
    </PlainPressable>
  ) : (
    <View style={style}>{children}</View>
  )
  if (shadow === undefined) return card
  return (
    <HardShadow color={shadow} radius={RADIUS}>
      {card}
    </HardShadow>
  )
}

type Look = ViewStyle & { shadow?: string }

const drawn = ({ white, ink }: SketchTheme): Look => ({ backgroundColor: white, borderColor: ink })
const raised = (theme: SketchTheme): Look => ({ ...drawn(theme), shadow: theme.shadowSoft })

const LOOKS = {
  default: raised,
  note: (theme: SketchTheme): Look => ({ ...raised(theme), backgroundColor: theme.noteFill }),
  highlight: (theme: SketchTheme): Look => ({ ...raised(theme), backgroundColor: theme.highlight }),
  accent: ({ white, blue }: SketchTheme): Look => ({
    backgroundColor: white,
    borderColor: blue,
    borderWidth: 2,
    shadow: `${blue}4D`,
  }),
  dashed: (theme: SketchTheme): Look => ({ ...drawn(theme), borderStyle: 'dashed' }),
  dashedBlue: (theme: SketchTheme): Look => ({
    ...drawn(theme),
    borderColor: theme.blue,
    borderStyle: 'dashed',
  }),
  plain: drawn,
}

const styles = StyleSheet.create({
  card: { padding: 12, borderRadius: RADIUS, borderWidth: 1.5 },
})
