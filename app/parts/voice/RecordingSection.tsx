import { usePhoneSection } from '../editor/sections/usePhoneSection'
import type { NoteRecorder } from './createNoteRecorder'
import { recordingLine } from './recordingLine'
import type { VoiceState } from './recordVoice'

type Props = { recorder: NoteRecorder; state: VoiceState }

/** Says under the note's words how the recording goes, and offers to throw it away. */
export function RecordingSection({ recorder, state }: Props) {
  usePhoneSection({
    section: {
      kind: 'actions',
      text: recordingLine(state),
      buttons: state.phase === 'ending' ? [] : [{ key: 'discard', text: 'Discard' }],
    },
    order: 58,
    isBefore: false,
    onPress: () => recorder.discard(),
  })
  return null
}
