import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useAddToNote } from '../../additions/useAddToNote'
import { PeekRow } from '../kit/PeekRow'
import type { NoteCardProps } from '../noteCardProps'
import { PictureTextList } from './PictureTextList'
import { SourceCaption } from './SourceCaption'
import { SourceHeader } from './SourceHeader'
import { SourceMedia } from './SourceMedia'
import { SourceSummary } from './SourceSummary'
import { SourceTranscript } from './SourceTranscript'
import {
  sourceByline,
  sourceFailureWording,
  sourcePartialLine,
  sourceReadingLine,
  sourceTitle,
} from './sourceWording'
import { useNoteSource } from './useNoteSource'
import { useRetrySource } from './useRetrySource'
import { useSourcePlayer } from './useSourcePlayer'

/** Where the note came from, and what the server read there. */
export function SourceCard({ noteId }: NoteCardProps) {
  const { data: source } = useNoteSource(noteId)
  return source && <CardOfSource noteId={noteId} source={source} />
}

type Props = { noteId: NoteId; source: NoteSource }

function CardOfSource({ noteId, source }: Props) {
  const { isAsking, isReadAgain, retry } = useRetrySource(noteId, source.updatedAt)
  if (source.readStatus === 'reading' || isReadAgain) {
    return (
      <SourceHeader noteId={noteId} source={source} title={sourceReadingLine(source)} isWorking />
    )
  }
  if (source.readStatus !== 'failed') return <ReadSource noteId={noteId} source={source} />
  const { headline, reason } = sourceFailureWording(source)
  return (
    <>
      <SourceHeader noteId={noteId} source={source} title={headline} line={reason} />
      <PeekRow>
        <View style={styles.retry}>
          <ActionPill label={ACTION.tryAgain} busy={isAsking} onPress={() => retry()} />
        </View>
      </PeekRow>
    </>
  )
}

function ReadSource({ noteId, source }: Props) {
  const { secondary } = useTheme().color
  const player = useSourcePlayer(source)
  const addToNote = useAddToNote(noteId)
  const add = (markdown: string) => addToNote(markdown)
  const { transcript, summary, imageText, media } = source
  const partialLine = sourcePartialLine(source)
  return (
    <>
      <SourceHeader
        noteId={noteId}
        source={source}
        title={sourceTitle(source)}
        line={sourceByline(source)}
      />
      <SourceMedia source={source} player={player} />
      <SourceCaption source={source} />
      {partialLine !== null && (
        <AppText type="footnote" color={secondary} style={styles.partial}>
          {partialLine}
        </AppText>
      )}
      {summary && (
        <SourceSummary summary={summary} url={source.url} onSeek={player.seek} onAdd={add} />
      )}
      {transcript && (
        <SourceTranscript
          transcript={transcript}
          url={source.url}
          onSeek={player.seek}
          onAdd={add}
        />
      )}
      <PictureTextList imageText={imageText} media={media} onAdd={add} />
    </>
  )
}

const styles = StyleSheet.create({
  retry: { alignItems: 'flex-start', paddingHorizontal: layout.cardPadding },
  partial: { paddingHorizontal: layout.cardPadding, paddingVertical: space.s2 },
})
