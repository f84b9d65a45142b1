import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { failureWording } from '@fendles/app/base/api/failureWording'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import { showAiOffMessage } from '@fendles/app/base/person/aiOffMessage'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { typeInRecipe } from '@fendles/app/parts/recipes/typeInRecipe'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { ACTION } from '@fendles/core/wording/action'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { AppText } from '@fendles/design'
import { ActionPill } from '@fendles/design/controls/ActionPill'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useAddToNote } from '../../additions/useAddToNote'
import { PeekRow } from '../kit/PeekRow'
import type { NoteCardProps } from '../noteCardProps'
import { useNoteThings } from '../things/useNoteThings'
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
import { useSourcePlayer } from './useSourcePlayer'

/** Where the note came from, and what the server extracted from there. */
export function SourceCard({ noteId }: NoteCardProps) {
  const { data: source } = useNoteSource(noteId)
  return source && <CardOfSource noteId={noteId} source={source} />
}

type Props = { noteId: NoteId; source: NoteSource }

function CardOfSource({ noteId, source }: Props) {
  const retrying = useRetrySource(noteId, source.updatedAt)
  if (source.readStatus === 'reading' || retrying.isBeingReadAgain) {
    return (
      <SourceHeader noteId={noteId} source={source} title={sourceReadingLine(source)} isWorking />
    )
  }
  return source.readStatus === 'failed' ? (
    <FailedSource noteId={noteId} source={source} {...retrying} />
  ) : (
    <ReadSource noteId={noteId} source={source} />
  )
}

type FailedProps = Props & Pick<ReturnType<typeof useRetrySource>, 'isAsking' | 'retry'>

function FailedSource({ noteId, source, isAsking, retry }: FailedProps) {
  const client = useClient()
  const unread = useNoteThings(noteId).find(
    ({ named, saved }) => named?.kind === 'recipe' && named.status === 'none' && !saved,
  )?.named
  const { headline, reason } = sourceFailureWording(source)
  return (
    <>
      <SourceHeader noteId={noteId} source={source} title={headline} line={reason} />
      <PeekRow>
        <View style={styles.pills}>
          <ActionPill label={ACTION.tryAgain} busy={isAsking} onPress={retry} />
          {unread && (
            <ActionPill
              label={RECIPE_WORDING.typeItIn}
              onPress={() =>
                void typeInRecipe(client, { noteId, name: unread.saidAs, namedThingId: unread.id })
              }
            />
          )}
        </View>
      </PeekRow>
    </>
  )
}

function ReadSource({ noteId, source }: Props) {
  const { secondary } = useTheme().color
  const player = useSourcePlayer(source)
  const add = useAddToNote(noteId)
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

const NOT_READ_AGAIN = {
  offline: failure({ verb: 'read', object: 'it again', detail: 'it needs a connection' }),
  otherwise: failure({ verb: 'read', object: 'it again' }),
}

/** After a retry, `isBeingReadAgain` is true until the source's new status arrives through sync. */
function useRetrySource(noteId: NoteId, sourceUpdatedAt: string) {
  const [isAsking, setAsking] = useState(false)
  const [retriedVersion, setRetriedVersion] = useState<string | null>(null)

  async function retry(): Promise<void> {
    setAsking(true)
    try {
      await api.retrySource(noteId)
      setRetriedVersion(sourceUpdatedAt)
    } catch (error) {
      if (isAiConsentRequired(error)) showAiOffMessage(aiOff.needs('Reading the source'))
      else showMessage({ kind: 'failure', text: failureWording(error, NOT_READ_AGAIN) })
    }
    setAsking(false)
  }
  return { isAsking, isBeingReadAgain: retriedVersion === sourceUpdatedAt, retry }
}

const styles = StyleSheet.create({
  pills: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    gap: space.s2,
    paddingHorizontal: layout.cardPadding,
  },
  partial: { paddingHorizontal: layout.cardPadding, paddingVertical: space.s2 },
})
