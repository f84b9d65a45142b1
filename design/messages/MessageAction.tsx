import { useState } from 'react'
import { StyleSheet } from 'react-native'
import Animated from 'react-native-reanimated'
import { PlainPressable } from '../motion/PlainPressable'
import { useWorkingBreath } from '../motion/useWorkingBreath'
import { AppText } from '../type/AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { families, trackingPx } from '../type/typography'

type Props = {
  label: string
  /** If it returns a promise, the button is busy until that settles. */
  onPress(): unknown
  color: string
  spokenLabel?: string
}

export function MessageAction({ label, onPress, color, spokenLabel = label }: Props) {
  const [isBusy, setIsBusy] = useState(false)
  const breathing = useWorkingBreath(isBusy)

  const run = async () => {
    setIsBusy(true)
    try {
      await onPress()
    } catch {
      // The caller reports the failure. The button stays, so that the person can retry.
    }
    setIsBusy(false)
  }
  return (
    <PlainPressable
      target="chip"
      haptic="messageAction"
      onPress={run}
      disabled={isBusy}
      aria-label={spokenLabel}
      aria-busy={isBusy}
      style={[styles.target, { outlineColor: color }]}
    >
      <Animated.View style={breathing}>
        <AppText maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER} style={[styles.label, { color }]}>
          {label}
        </AppText>
      </Animated.View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  target: { minWidth: 44, minHeight: 44, alignItems: 'flex-end', justifyContent: 'center' },
  label: {
    fontFamily: families.sansSemiBold,
    fontSize: 15,
    lineHeight: 20,
    letterSpacing: trackingPx(15),
  },
})
