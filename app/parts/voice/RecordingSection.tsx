import { showChoiceMenu } from '@fendles/design/menus/showChoiceMenu'
import { usePhoneSection } from '../editor/sections/usePhoneSection'
import type { NoteRecorder } from './createNoteRecorder'
import { recordingLine } from './recordingLine'
import type { VoiceState } from './recordVoice'

type Props = { recorder: NoteRecorder; state: VoiceState }

const QUESTION = {
  title: 'Discard this recording?',
  options: ['Discard', 'Cancel'],
  destructiveButtonIndex: 0,
  cancelButtonIndex: 1,
}

/** Says under the note's words how the recording goes, and offers to throw it away. */
export function RecordingSection({ recorder, state }: Props) {
  /** Nobody says the same again. It goes on meanwhile. */
  function askToDiscard(): void {
    showChoiceMenu(QUESTION, (answer) => {
      if (answer === 0) void recorder.discard()
    })
  }
  usePhoneSection({
    section: {
      kind: 'actions',
      text: recordingLine(state),
      buttons: state.phase === 'ending' ? [] : [{ key: 'discard', text: 'Discard' }],
    },
    order: 58,
    isBefore: false,
    onPress: askToDiscard,
  })
  return null
}
