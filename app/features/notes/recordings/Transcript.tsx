import { useRead } from '@fendles/app/base/library/useRead'
import { recordingPlayer } from '@fendles/app/parts/voice/player/recordingPlayer'
import { secondsAt, timelineOf } from '@fendles/app/parts/voice/player/timeline'
import { transcriptRead } from '@fendles/client/reads/files/noteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { Speaker } from '@fendles/core/recordings/spokenParagraphs'
import { readTranscript } from '@fendles/core/recordings/transcript'
import { AppText } from '@fendles/design'
import { LongRows } from '@fendles/design/lists/LongRows'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { SpeakerNameSheet } from './SpeakerNameSheet'
import { SpokenParagraph } from './SpokenParagraph'
import { usePlayedNote } from './usePlayback'

type Props = { noteId: NoteId; recordingId: string }

export function Transcript({ noteId, recordingId }: Props) {
  const { data: transcript } = useRead(transcriptRead(recordingId), ([row]) =>
    row ? readTranscript(row) : null,
  )
  const [naming, setNaming] = useState<Speaker | null>(null)
  const note = usePlayedNote(noteId)
  if (!transcript) return null

  const { text, words, paragraphs } = transcript
  const playFrom = (seconds: number) =>
    recordingPlayer.play(note, secondsAt(timelineOf(note.recordings), { recordingId, seconds }))
  return (
    <View style={styles.text}>
      {/* Some transcription services return only the text, without `words`. */}
      {words.length === 0 && <AppText type="callout">{text}</AppText>}
      <LongRows
        rows={paragraphs}
        renderRow={(paragraph) => (
          <SpokenParagraph
            key={paragraph.start}
            recordingId={recordingId}
            words={words}
            paragraph={paragraph}
            onPlay={playFrom}
            onName={setNaming}
          />
        )}
      />
      <SpeakerNameSheet
        recordingId={recordingId}
        speaker={naming}
        onClose={() => setNaming(null)}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  text: {
    gap: space.s3,
    // A collapsed card may end right below the recording's heading. Without this space, the first line of the
    // transcript would peek out.
    paddingTop: space.s2,
    paddingHorizontal: layout.cardPadding,
    paddingBottom: space.s5,
  },
})
