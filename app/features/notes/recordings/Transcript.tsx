import { useRead } from '@fendles/app/base/library/useRead'
import { recordingPlayer } from '@fendles/app/parts/voice/player/recordingPlayer'
import { secondsAt, timelineOf } from '@fendles/app/parts/voice/player/timeline'
import { type TranscriptRow, transcriptRead } from '@fendles/client/reads/noteRecordings'
import type { NoteId } from '@fendles/core/ids/recordId'
import { recordingWordSchema, speakerNamesSchema } from '@fendles/core/recordings/transcriptWord'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { AppText } from '@fendles/design'
import { LongRows } from '@fendles/design/lists/LongRows'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { z } from 'zod'
import { SpeakerNameSheet } from './SpeakerNameSheet'
import { SpokenParagraph } from './SpokenParagraph'
import { type Speaker, spokenParagraphs } from './spokenParagraphs'
import { usePlayedNote } from './usePlayback'

type Props = { noteId: NoteId; recordingId: string }

/** What is said in a recording. Each word plays from there. */
export function Transcript({ noteId, recordingId }: Props) {
  const { data: transcript } = useRead(transcriptRead(recordingId), readTranscript)
  const [naming, setNaming] = useState<Speaker | null>(null)
  const note = usePlayedNote(noteId)
  if (!transcript) return null

  const { text, words, paragraphs } = transcript
  const playFrom = (seconds: number) =>
    recordingPlayer.play(note, secondsAt(timelineOf(note.recordings), { recordingId, seconds }))
  return (
    <View style={styles.words}>
      {/* Some transcribers tell no moments. */}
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

const wordsSchema = z.array(recordingWordSchema).catch([])

function readTranscript([row]: TranscriptRow[]) {
  if (!row) return null
  const words = wordsSchema.parse(parsedJson(row.words))
  const names = speakerNamesSchema.parse(parsedJson(row.speakerNames))
  return { text: row.text ?? '', words, paragraphs: spokenParagraphs(words, names) }
}

const styles = StyleSheet.create({
  words: {
    gap: space.s3,
    // The heading may be all that shows under a note.
    paddingTop: space.s2,
    paddingHorizontal: layout.cardPadding,
    paddingBottom: space.s5,
  },
})
