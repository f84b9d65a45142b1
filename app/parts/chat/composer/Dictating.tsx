import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { LiveWaveform } from '../../voice/LiveWaveform'
import { SessionLine } from '../../voice/SessionLine'
import type { useDictation } from '../../voice/useDictation'
import { COMPOSER } from '../chatLook'
import { StopGlyph } from './StopGlyph'

type Props = { text: string; dictation: ReturnType<typeof useDictation> }

export function Dictating({ text, dictation }: Props) {
  const { tertiary } = useTheme().color
  const { phase, unsettled, subscribeLevel, toggle } = dictation
  const settled = text.endsWith(unsettled) ? text.slice(0, text.length - unsettled.length) : text
  return (
    <View style={styles.box} testID="chat-dictating">
      {text !== '' && (
        <View style={styles.text}>
          <AppText type="body">
            {settled}
            {settled !== text && (
              <AppText color={tertiary} style={styles.unsettled}>
                {unsettled}
              </AppText>
            )}
          </AppText>
        </View>
      )}
      <View style={styles.row}>
        <SessionLine phase={phase === 'ending' ? 'ending' : 'listening'} />
        <LiveWaveform subscribeLevel={subscribeLevel} />
        <PlainPressable
          target="glyph"
          aria-label="Stop dictating"
          disabled={phase === 'ending'}
          onPress={toggle}
        >
          <StopGlyph />
        </PlainPressable>
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  box: { gap: space.s2, paddingVertical: space.s3, paddingHorizontal: layout.gutter - 2 },
  // Keeps the latest lines visible.
  text: { maxHeight: COMPOSER.maxTextHeight, justifyContent: 'flex-end', overflow: 'hidden' },
  unsettled: { fontFamily: families.sansItalic },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s3 },
})
