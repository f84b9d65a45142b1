import { ACTION } from '@fendles/core/wording/action'
import { formatClock } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { TextButton } from '@fendles/design/controls/TextButton'
import { PauseIcon, PlayIcon, RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { haptic } from '@fendles/design/motion/haptics'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { openAppSettings } from '../../base/platform/appSettings'
import type { NoteRecorder } from './createNoteRecorder'
import { LiveWaveform } from './LiveWaveform'
import { recordingLine } from './recordingLine'
import type { VoiceState } from './recordVoice'

/** How long to show why recording isn't possible. */
const PROBLEM_SHOWN_MS = 6000

type Props = { recorder: NoteRecorder; state: VoiceState }

export function VoiceRecorder({ recorder, state }: Props) {
  const { accent, onAccent, ink, secondary } = useTheme().color
  const { phase, problem, seconds } = state
  const { finish } = recorder

  // Closes the recorder after the message, because nothing was recorded.
  const hasFailed = problem !== null && seconds === 0
  useEffect(() => {
    if (!hasFailed) return
    const timer = setTimeout(finish, PROBLEM_SHOWN_MS)
    return () => clearTimeout(timer)
  }, [hasFailed, finish])

  function end(): void {
    haptic('voiceRecordDone')
    void finish()
  }
  return (
    <View role="group" aria-label="Recorder" style={styles.row} testID="voice-recorder">
      <View
        accessible
        role="img"
        aria-label={phase === 'recording' ? 'Recording' : recordingLine(state)}
      >
        <RecordingSourceIcon color={accent} size={icon.tool} />
      </View>
      {phase === 'recording' ? (
        <LiveWaveform subscribeLevel={recorder.subscribeLevel} />
      ) : (
        <AppText type="subhead" numberOfLines={2} role="status" style={styles.text}>
          {recordingLine(state)}
        </AppText>
      )}
      {problem === 'refused' && openAppSettings && (
        <TextButton label={ACTION.openSettings} inset={false} onPress={openAppSettings} />
      )}
      {!hasFailed && (
        <AppText type="subhead" aria-hidden style={[styles.clock, { color: ink }]}>
          {formatClock(seconds)}
        </AppText>
      )}
      {phase === 'recording' && (
        <PlainPressable target="glyph" aria-label="Pause" onPress={recorder.pause}>
          <PauseIcon color={secondary} size={icon.tool} />
        </PlainPressable>
      )}
      {(phase === 'paused' || phase === 'interrupted') && !hasFailed && (
        <PlainPressable target="glyph" aria-label="Resume" onPress={recorder.resume}>
          <PlayIcon color={accent} size={icon.tool} />
        </PlainPressable>
      )}
      <PlainPressable
        target="glyph"
        aria-label="Done"
        disabled={phase === 'ending'}
        onPress={end}
        style={[styles.done, { backgroundColor: accent }]}
      >
        <View style={[styles.square, { backgroundColor: onAccent }]} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.s3 },
  text: { flex: 1 },
  clock: { minWidth: 36, textAlign: 'right', fontVariant: ['tabular-nums'] },
  done: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  square: { width: 12, height: 12, borderRadius: 3 },
})
