import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import type { DraftRecording } from '@fendles/client/writes/notes/unfinishedNote'
import { ACTION } from '@fendles/core/wording/action'
import { formatClock, spokenMoment } from '@fendles/core/wording/formatClock'
import { AppText } from '@fendles/design'
import { ClearIcon, RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, layout, radius, size, space } from '@fendles/design/tokens'
import { useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { showMessage } from '../../base/frame/appMessage'

export function DraftRecordings({ draft }: { draft: NoteDraft }) {
  const recordings = useSyncExternalStore(draft.subscribe, draft.getRecordings)
  if (recordings.length === 0) return null

  function remove(gone: DraftRecording): void {
    draft.setRecordings(recordings.filter((recording) => recording !== gone))
    // Undo only has to put the recording back into the list, because its sound file is kept until the app next starts.
    const putBack = () => draft.setRecordings([...draft.getRecordings(), gone])
    showMessage({
      kind: 'receipt',
      text: 'Removed the recording',
      action: { label: ACTION.undo, onPress: putBack },
    })
  }
  return (
    <View style={styles.recordings} testID="draft-recordings">
      {recordings.map((recording) => (
        <Recorded
          key={recording.recordingId}
          seconds={recording.durationMs / 1000}
          onRemove={() => remove(recording)}
        />
      ))}
    </View>
  )
}

function Recorded({ seconds, onRemove }: { seconds: number; onRemove(): void }) {
  const { well, hairlineOnCard, accent, secondary } = useTheme().color
  return (
    <View style={[styles.recorded, { backgroundColor: well, borderColor: hairlineOnCard }]}>
      <View
        accessible
        role="img"
        aria-label={`Recording, ${spokenMoment(seconds)}`}
        style={styles.length}
      >
        <RecordingSourceIcon color={accent} size={icon.mark} />
        <AppText type="footnote">{formatClock(seconds)}</AppText>
      </View>
      <PlainPressable target="glyph" aria-label="Remove the recording" onPress={onRemove}>
        <ClearIcon color={secondary} size={icon.caret} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  recordings: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingTop: space.s3,
    paddingHorizontal: layout.gutter,
  },
  recorded: {
    height: size.chip,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s3,
    paddingHorizontal: space.s3,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  length: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
})
