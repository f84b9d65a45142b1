import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { turnProcessView } from '@fendles/core/chat/turnProcess'
import { startWithCapital } from '@fendles/core/values/startWithCapital'
import { AppText } from '@fendles/design'
import { CaretDownIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'

/** The current step of an answer and the model's reasoning. */
export function TurnProcess({ answer }: { answer: ChatDisplayMessage }) {
  const { tertiary, secondary } = useTheme().color
  const { activeLabel, summary, thinking, defaultExpanded } = turnProcessView(answer)
  useAnnouncement(activeLabel)
  /** Null until the person opens or closes the reasoning. */
  const [choice, setChoice] = useState<boolean | null>(null)
  // Finished answers without reasoning need no summary, because their sources and changes are shown below.
  if (!activeLabel && thinking === '') return null
  const isOpen = thinking !== '' && (choice ?? defaultExpanded)
  const words = activeLabel ?? summary ?? 'Thoughts'
  const line = (
    <>
      {activeLabel && <WorkingDot />}
      <AppText type="footnote" color={secondary} style={styles.text}>
        {activeLabel ? words : startWithCapital(words)}
      </AppText>
    </>
  )
  const Caret = isOpen ? CaretDownIcon : CaretRightIcon
  return (
    <View style={styles.process}>
      {thinking === '' ? (
        <View style={styles.line}>{line}</View>
      ) : (
        <PlainPressable
          target="glyph"
          aria-expanded={isOpen}
          onPress={() => setChoice(!isOpen)}
          style={styles.line}
        >
          {line}
          <Caret color={tertiary} size={icon.caret} />
        </PlainPressable>
      )}
      {isOpen && (
        <FadeInOnce durationMs={220} delayMs={160}>
          <AppText type="footnote" color={tertiary} selectable>
            {thinking}
          </AppText>
        </FadeInOnce>
      )}
    </View>
  )
}

function WorkingDot() {
  const { accent } = useTheme().color
  return <Animated.View style={[styles.dot, { backgroundColor: accent }, useWorkingBreath(true)]} />
}

const styles = StyleSheet.create({
  process: { alignItems: 'flex-start', gap: space.s1 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s2, maxWidth: '100%' },
  text: { flexShrink: 1 },
  dot: { width: 7, height: 7, borderRadius: 3.5 },
})
