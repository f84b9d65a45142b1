import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { NoteRecorder } from './createNoteRecorder'
import { recordingLine } from './recordingLine'
import type { VoiceState } from './recordVoice'
import { VoiceRecorder } from './VoiceRecorder'

type Props = { recorder: NoteRecorder; state: VoiceState }

/** The recording controls, shown instead of the composer's buttons while recording. */
export function DraftRecorder({ recorder, state }: Props) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.recorder}>
      <AppText type="footnote" color={secondary} role="status">
        {state.phase === 'recording' ? recordingLine(state) : ' '}
      </AppText>
      <View style={styles.row}>
        <VoiceRecorder recorder={recorder} state={state} />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  recorder: { paddingHorizontal: space.s5, paddingVertical: space.s2, gap: space.s1 },
  row: { height: size.control, flexDirection: 'row' },
})
