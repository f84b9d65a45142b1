import type { AiTransformAction } from '@fendles/core/wire/aiTransform'
import { AppText } from '@fendles/design'
import { haptic } from '@fendles/design/motion/haptics'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { AI_TOOL_LABEL } from './aiProposal'
import { AI_TOOL_GLYPH } from './writingTools'

type Props = {
  tool: AiTransformAction
  isWide?: boolean
  state: 'ready' | 'working' | 'inert'
  onPress(): void
}

export function ToolTile({ tool, isWide = false, state, onPress }: Props) {
  const { accent, accentSoft, ink, well, wellDeep, hairlineOnCard } = useTheme().color
  const fontScale = useFontScale()
  const isWorking = state === 'working'
  const breathing = useWorkingBreath(isWorking)
  const Glyph = AI_TOOL_GLYPH[tool]
  const label = AI_TOOL_LABEL[tool]
  const start = () => {
    haptic('chipToggle')
    onPress()
  }
  const ground = (isPressed: boolean) => {
    if (isWorking) return accentSoft
    return isPressed ? wellDeep : well
  }
  return (
    <SurfacePressable
      aria-label={isWorking ? `${label}, working` : label}
      aria-busy={isWorking}
      disabled={state !== 'ready'}
      onPress={start}
      frame={[styles.frame, { flexBasis: (isWide ? WIDE_BASIS : BASIS) * fontScale }]}
      surface={(isPressed) => [
        styles.tile,
        isWide && styles.wide,
        state === 'inert' && styles.inert,
        { backgroundColor: ground(isPressed), borderColor: hairlineOnCard },
      ]}
    >
      <Animated.View style={breathing}>
        <Glyph color={isWorking ? accent : ink} size={isWide ? 20 : 22} />
      </Animated.View>
      <AppText type={isWide ? 'subhead' : 'caption'} numberOfLines={1}>
        {label}
      </AppText>
    </SurfacePressable>
  )
}

/** Keeps two tiles together, so that with large text both move to the next line. */
export function TilePair({ children }: { children: ReactNode }) {
  const flexBasis = 2 * BASIS * useFontScale() + space.s2
  return <View style={[styles.pair, { flexBasis }]}>{children}</View>
}

const WIDE_BASIS = 120
/** At the normal text size, four tiles of this width fit next to each other on the smallest phone. */
const BASIS = 64

const styles = StyleSheet.create({
  pair: { flexGrow: 1, flexDirection: 'row', gap: space.s2 },
  frame: { flexGrow: 1 },
  tile: {
    minHeight: 68,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.s1 + 2,
    paddingVertical: space.s1,
    borderWidth: 1,
    borderRadius: radius.md,
  },
  wide: { minHeight: 52, flexDirection: 'row', gap: space.s2 },
  inert: { opacity: 0.4 },
})
