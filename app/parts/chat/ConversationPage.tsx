import type { NewQuestion } from '@fendles/client/chat/createConversations'
import { addChatReference, chatSendText } from '@fendles/core/chat/composerText'
import type { NoteId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { Ground } from '@fendles/design/Ground'
import { ChatIcon } from '@fendles/design/glyphs/icons'
import { dismissKeyboardNatively } from '@fendles/design/keyboard/dismissKeyboardNatively'
import { CouldNotRead } from '@fendles/design/lists/CouldNotRead'
import { PageSkeleton } from '@fendles/design/skeleton/PageSkeleton'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useLocalSearchParams, useNavigation } from 'expo-router'
import { type ComponentType, useLayoutEffect, useRef } from 'react'
import { StyleSheet, View } from 'react-native'
import type Animated from 'react-native-reanimated'
import { FrameScroll } from '../../base/frame/chrome/FrameScroll'
import type { FrameHeader } from '../../base/frame/chrome/FrameTop'
import { leaveScreen } from '../../base/frame/navigation/leaveScreen'
import { openAsk } from '../../base/frame/navigation/openAsk'
import { openConversationList } from '../../base/frame/navigation/openConversationList'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useClient } from '../../base/library/useClient'
import { ConversationRows } from './ConversationRows'
import { ChatComposer } from './composer/ChatComposer'
import { EMPTY_DRAFT, fieldDraftOf, moveDraft } from './composer/fieldDrafts'
import { type Conversation, useConversation } from './conversations/useConversation'
import { useStartConversation } from './conversations/useStartConversation'
import { ThreadNav } from './ThreadNav'

type Props = {
  /** Null for a new conversation, which is created by the first question on this page. */
  threadId: string | null
  /** The note that a new conversation is about. */
  about?: NoteId
  /** Shown below the text field until the first question. */
  Start?: ComponentType<{ onAsk(question: NewQuestion): void }>
  /** Shown above the text field until the first question. */
  header?: FrameHeader
}

/** The text field is at the top, with the latest question right below it. */
export function ConversationPage({ threadId: openedId, about, Start, header }: Props) {
  const { begunId, saveBegunId } = useBegunConversation()
  const threadId = openedId ?? begunId
  const client = useClient()
  const conversation = useConversation(threadId)
  const { start, isStarting } = useStartConversation()
  const scroll = useRef<Animated.ScrollView>(null)
  const newKey = `new:${about ?? ''}`
  useNoteReference(newKey, about)

  const showNewest = () => scroll.current?.scrollTo({ y: 0, animated: true })

  async function begin(question: NewQuestion): Promise<boolean> {
    // Asking a suggested question leaves the typed text in the field.
    const typed = fieldDraftOf(client, newKey).get()
    const isTyped = chatSendText(typed.text, typed.references) === question.content
    const begun = await start(question)
    if (begun === null) return false
    moveDraft(client, { from: newKey, to: begun, sent: isTyped ? typed : EMPTY_DRAFT })
    saveBegunId(begun)
    return true
  }

  async function ask(question: NewQuestion): Promise<boolean> {
    const isTaken = await (threadId === null ? begin(question) : conversation.ask(question))
    if (isTaken) {
      dismissKeyboardNatively()
      showNewest()
    }
    return isTaken
  }

  const isOpen = threadId !== null
  return (
    <View style={styles.page}>
      <Ground />
      <ScreenFrame
        pinned
        testID="ask"
        name={conversation.title ?? 'Ask'}
        title={
          <ThreadNav
            title={isOpen ? conversation.title : null}
            onBack={() => leaveScreen('/')}
            onOpenHistory={isOpen ? openConversationList : undefined}
          />
        }
        {...(!isOpen && header)}
        band={
          !conversation.isGone && (
            <ChatComposer
              draftKey={threadId ?? newKey}
              onSend={ask}
              isSending={isStarting || conversation.isSending}
              onStop={conversation.isSending ? conversation.stop : undefined}
              canQueue={isOpen}
              autoFocus={openedId === null}
            />
          )
        }
      >
        <FrameScroll ref={scroll}>
          {isOpen ? (
            <OpenConversation conversation={conversation} onAsk={showNewest} />
          ) : (
            Start && <Start onAsk={(question) => void ask(question)} />
          )}
        </FrameScroll>
      </ScreenFrame>
    </View>
  )
}

/** The conversation that was created on this page. It is kept in the URL, so that it survives a reload. */
function useBegunConversation() {
  const { begun = null } = useLocalSearchParams<{ begun?: string }>()
  const navigation = useNavigation()
  return {
    begunId: begun,
    // Not `router.setParams`, which would change the URL of a screen that has since been opened on top of this one.
    saveBegunId: (threadId: string) => navigation.setParams({ begun: threadId } as never),
  }
}

/** Adds the note to the question each time the person comes here from that note. */
function useNoteReference(draftKey: string, noteId: NoteId | undefined): void {
  const client = useClient()
  useLayoutEffect(() => {
    if (noteId === undefined) return
    const draft = fieldDraftOf(client, draftKey)
    const { references, ...rest } = draft.get()
    const reference = { id: noteId, title: 'this note' }
    draft.show({ ...rest, references: addChatReference(references, reference) })
  }, [client, draftKey, noteId])
}

type OpenProps = { conversation: Conversation; onAsk(): void }

function OpenConversation({ conversation, onAsk }: OpenProps) {
  const { messages, waiting, isGone, isHistoryMissing, isLoadingHistory, readAgain } = conversation
  const takesLong = useReadWait(isLoadingHistory)
  if (isGone) return <ConversationGone questions={waiting.length} />
  const hasRows = messages.length > 0 || waiting.length > 0
  const hasLoadFailed = messages.length === 0 && isHistoryMissing
  if (!hasRows && !hasLoadFailed) return takesLong && <PageSkeleton rows={4} />
  return (
    <>
      {hasRows && <ConversationRows conversation={conversation} onAsk={onAsk} />}
      {hasLoadFailed && (
        <CouldNotRead glyph={ChatIcon} object="this conversation" onRetry={readAgain} />
      )}
    </>
  )
}

/** Unsent questions for a deleted conversation appear in the list of conversations, where they can be asked again. */
function ConversationGone({ questions }: { questions: number }) {
  const hasQuestion = questions > 0
  const waiting = questions === 1 ? 'Your question waits' : 'Your questions wait'
  return (
    <EmptyState
      glyph={ChatIcon}
      headline="This conversation was deleted"
      line={hasQuestion ? `${waiting} with your chats` : undefined}
      action={
        hasQuestion
          ? {
              label: questions === 1 ? 'Go to your question' : 'Go to your questions',
              onPress: openConversationList,
            }
          : { label: 'Ask something new', onPress: () => openAsk() }
      }
    />
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
