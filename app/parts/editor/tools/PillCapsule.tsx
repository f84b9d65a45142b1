import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import type { ReactNode } from 'react'
import { StyleSheet } from 'react-native'
import Animated, { FadeIn, FadeOut } from 'react-native-reanimated'

type Props = {
  label: string
  /** For the recorder, which takes the place of the tools during a recording. */
  isWide?: boolean
  children: ReactNode
}

/** The background of a note's tools. */
export function PillCapsule({ label, isWide = false, children }: Props) {
  const { sheet } = useTheme()
  return (
    <Animated.View
      entering={FadeIn.duration(140)}
      exiting={FadeOut.duration(100)}
      role="toolbar"
      aria-label={label}
      {...keepTextFocus}
      style={[
        styles.capsule,
        isWide && styles.wide,
        sheet.shadow,
        {
          backgroundColor: sheet.backgroundColor,
          borderColor: sheet.borderColor,
          borderWidth: sheet.borderWidth,
        },
      ]}
    >
      {children}
    </Animated.View>
  )
}

const styles = StyleSheet.create({
  capsule: {
    height: size.toolPill,
    maxWidth: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    alignSelf: 'center',
    paddingHorizontal: space.s2,
    borderRadius: radius.pill,
  },
  wide: { width: 480, paddingLeft: space.s4 },
})
