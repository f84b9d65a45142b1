import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useAiConsent } from '@fendles/app/base/person/aiConsent'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { noteDateLine } from '@fendles/app/parts/notes/noteDateLine'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { formatClock } from '@fendles/core/wording/formatClock'
import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { MoreIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useWorkingBreath } from '@fendles/design/motion/useWorkingBreath'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { PeekRow } from '../cards/kit/PeekRow'
import { type RecordingState, recordingState, TRANSCRIBING } from './recordingState'
import { Transcript } from './Transcript'
import type { NoteRecording } from './useNoteRecordings'
import { useRecordingMenu } from './useRecordingMenu'
import { useRetryRecording } from './useRetryRecording'

type Props = { noteId: NoteId; recording: NoteRecording }

export function RecordingOnCard({ noteId, recording }: Props) {
  const { secondary } = useTheme().color
  const zone = useActiveTimezone()
  const consent = useAiConsent()
  const { isRetryRequested, retry } = useRetryRecording(recording)
  const openMenu = useRecordingMenu(noteId, recording)
  const state: RecordingState = isRetryRequested
    ? { kind: 'working', line: TRANSCRIBING }
    : recordingState(recording, consent)
  const heading = [noteDateLine(recording.recordedAt, zone), lengthOf(recording)]
  return (
    <View testID="recording-on-card">
      <PeekRow>
        <View style={styles.heading}>
          <AppText type="footnote" color={secondary} style={styles.when}>
            {heading.filter(Boolean).join(SEPARATOR)}
          </AppText>
          <PlainPressable target="glyph" aria-label="More" onPress={() => openMenu()}>
            <MoreIcon color={secondary} size={icon.row} />
          </PlainPressable>
        </View>
      </PeekRow>
      {state.kind === 'transcript' ? (
        <Transcript noteId={noteId} recordingId={recording.id} />
      ) : (
        <PeekRow>
          <WithoutTranscript state={state} onRetry={(remedy) => void retry(remedy)} />
        </PeekRow>
      )}
    </View>
  )
}

const lengthOf = ({ durationMs }: NoteRecording) => formatClock((durationMs ?? 0) / 1000)

type WithoutProps = {
  state: Exclude<RecordingState, { kind: 'transcript' }>
  onRetry(remedy: 'send' | 'transcribe'): void
}

function WithoutTranscript({ state, onRetry }: WithoutProps) {
  const { secondary } = useTheme().color
  const breathing = useWorkingBreath(state.kind === 'working')
  const remedy = state.kind === 'none' ? state.remedy : null
  return (
    <View style={styles.without}>
      <Animated.View style={breathing}>
        <AppText type="callout" color={secondary} role="status">
          {state.line}
        </AppText>
      </Animated.View>
      {remedy === 'settings' && <ActionPill label={ACTION.openSettings} onPress={openAiSettings} />}
      {(remedy === 'send' || remedy === 'transcribe') && (
        <ActionPill label={ACTION.tryAgain} onPress={() => onRetry(remedy)} />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  heading: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: layout.cardPadding,
  },
  when: { flex: 1 },
  without: {
    alignItems: 'flex-start',
    gap: space.s3,
    paddingTop: space.s2,
    paddingHorizontal: layout.cardPadding,
    paddingBottom: space.s4,
  },
})
