import { useRead } from '@fendles/app/base/library/useRead'
import { openLink } from '@fendles/app/base/links/openLink'
import { openAiSettings } from '@fendles/app/base/person/aiOffMessage'
import { textOfNotesRead } from '@fendles/client/reads/notes/citedNotes'
import { answerPlainText } from '@fendles/core/chat/answerDocument'
import { assistantResponseView, isUnderWay, type TurnFailure } from '@fendles/core/chat/answerView'
import { nonEmptyCitations } from '@fendles/core/chat/citations'
import type { ChatDisplayMessage } from '@fendles/core/chat/displayMessage'
import { visibleWebSources, webSourceLabel } from '@fendles/core/chat/webSources'
import { addressesInText } from '@fendles/core/links/addressesInText'
import { knownAddresses } from '@fendles/core/links/knownAddresses'
import type { ChatWebSource } from '@fendles/core/wire/chatStream'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { MessageCard } from '@fendles/design/messages/MessageCard'
import { useAnnouncement } from '@fendles/design/messages/useAnnouncement'
import { FadeInOnce } from '@fendles/design/motion/FadeInOnce'
import { haptic } from '@fendles/design/motion/haptics'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ChatAppliedActions } from '../changes/ChatAppliedActions'
import { ChatChangeSetRow } from '../changes/ChatChangeSetRow'
import { TURN_INNER_GAP } from '../chatLook'
import { AnswerText } from './AnswerText'
import { CitationBucket } from './CitationBucket'
import { TurnActions } from './TurnActions'
import { TurnProcess } from './TurnProcess'

type Props = {
  message: ChatDisplayMessage
  /**
   * Everything the person has written in this conversation. Answers may only link to known addresses, such as those in
   * this text.
   */
  typedText: string
  onRetry(): void
}

export function AssistantResponse({ message, typedText, onRetry }: Props) {
  const theme = useTheme()
  const { content, actions, changeSets, citations, webSources } = message
  const { failure, retryLabel, ...view } = assistantResponseView(message)
  const isLive = isUnderWay(message)
  const [isNew] = useState(isLive)
  const hasSucceeded = isNew && !isLive && !failure
  useEffect(() => {
    if (hasSucceeded) haptic('turnSuccess')
  }, [hasSucceeded])
  useAnnouncement(hasSucceeded ? answerPlainText(content) || 'Answer ready' : null)
  const findKnownAddress = useKnownAddresses(message, typedText)
  const retry = retryLabel ? { label: retryLabel, onPress: onRetry } : null
  const turnActions = !isLive && <TurnActions content={content} retry={failure ? null : retry} />
  const parts = (
    <>
      {view.showMarkdown && (
        <View style={[styles.pane, cardSurface(theme)]}>
          <AnswerText text={content} isStreaming={isLive} findKnownAddress={findKnownAddress} />
        </View>
      )}
      {/* Below the text, so that the text doesn't move up when this disappears. */}
      <TurnProcess answer={message} />
      {actions.length > 0 && <ChatAppliedActions actions={actions} />}
      {changeSets.map((changeSet) => (
        <ChatChangeSetRow key={changeSet.changeSetId} changeSet={changeSet} />
      ))}
      {failure && <ChatFailureCard failure={failure} retry={retry} />}
      {view.showWebSources && <WebSourceRow sources={webSources} />}
      {view.showCitations ? (
        <CitationBucket citations={nonEmptyCitations(citations)}>{turnActions}</CitationBucket>
      ) : (
        turnActions
      )}
    </>
  )
  if (!isNew) return <View style={styles.answer}>{parts}</View>
  return (
    <FadeInOnce durationMs={220} style={styles.answer}>
      {parts}
    </FadeInOnce>
  )
}

/**
 * The addresses that an answer may link to: those the person wrote in this conversation, those in the cited notes,
 * and the web pages that were read.
 */
function useKnownAddresses(
  { content, citations, webSources }: ChatDisplayMessage,
  typedText: string,
) {
  const hasLinks = !addressesInText(content).next().done
  const noteIds = citations.map(({ itemId }) => itemId)
  const { data: notes } = useRead(hasLinks ? textOfNotesRead(noteIds) : null)
  const pages = webSources.map(({ url }) => url).join(' ')
  // One string instead of a list, so that the addresses are only collected again when the text has changed.
  const text = [typedText, pages, ...notes.map((note) => note.text)].join('\n')
  return knownAddresses([text])
}

type FailureProps = { failure: TurnFailure; retry: { label: string; onPress(): void } | null }

function ChatFailureCard({ failure: { message, aiOff }, retry }: FailureProps) {
  const toSettings = { label: ACTION.openSettings, onPress: openAiSettings }
  return (
    <MessageCard
      kind="failure"
      text={message}
      action={aiOff ? toSettings : retry}
      announce
      testID="chat-failure"
    />
  )
}

function WebSourceRow({ sources }: { sources: readonly ChatWebSource[] }) {
  const { secondary } = useTheme().color
  return (
    <View style={styles.webSources}>
      {visibleWebSources(sources).map((source) => (
        <PlainPressable
          key={source.url}
          target="glyph"
          role="link"
          onPress={() => void openLink(source.url)}
          style={styles.link}
        >
          <AppText type="footnote" color={secondary} numberOfLines={1} style={styles.label}>
            {webSourceLabel(source)}
          </AppText>
        </PlainPressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  answer: { gap: TURN_INNER_GAP },
  pane: {
    paddingHorizontal: 16,
    paddingVertical: 14,
    borderRadius: 18,
    borderTopLeftRadius: 4,
  },
  webSources: { flexDirection: 'row', flexWrap: 'wrap', columnGap: space.s3, rowGap: space.s1 },
  link: { maxWidth: 220 },
  label: { textDecorationLine: 'underline' },
})
