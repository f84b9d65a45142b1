import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useClient } from '@fendles/app/base/library/useClient'
import type { PickedSource } from '@fendles/app/base/platform/files/filePort'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import type { NewQuestion } from '@fendles/client/chat/createConversations'
import type { NoteToLink } from '@fendles/client/reads/notes/notesToLink'
import {
  activeMentionQuery,
  addChatReference,
  applyMentionPick,
  canSendChatMessage,
  chatReferencesFull,
  chatSendText,
  composerLengthState,
} from '@fendles/core/chat/composerText'
import { AppText } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { SendButton } from '@fendles/design/controls/SendButton'
import { AttachIcon, RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { StyleSheet, View } from 'react-native'
import { askForFiles } from '../../files/askForFiles'
import { useDictation } from '../../voice/useDictation'
import { COMPOSER } from '../chatLook'
import { ComposerChips } from './ComposerChips'
import { ComposerField } from './ComposerField'
import { chatAttachment } from './chatAttachment'
import { Dictating } from './Dictating'
import { draftAfter, type FieldDraft, fieldDraftOf } from './fieldDrafts'
import { MentionPicker, useNotesToMention } from './MentionPicker'
import { StopGlyph } from './StopGlyph'

type Props = {
  /** The key under which unsent text is stored, such as the id of the conversation. */
  draftKey: string
  /** Returns whether the text field may be cleared. Shows any error itself. */
  onSend(question: NewQuestion): Promise<boolean>
  /** Whether a question is being sent or answered. */
  isSending: boolean
  onStop?(): void
  /** Whether questions can be queued while offline. If not, asking is disabled without a connection. */
  canQueue: boolean
  placeholder?: string
  autoFocus?: boolean
}

const ONE_FILE = 'You can attach one file to a question'
const OFFLINE_PLACEHOLDER = 'Chat needs a connection'

export function ChatComposer({ draftKey, onSend, isSending, onStop, ...options }: Props) {
  const { canQueue, placeholder = 'Ask anything', autoFocus = false } = options
  const theme = useTheme()
  const storedDraft = fieldDraftOf(useClient(), draftKey)
  const draft = useSyncExternalStore(storedDraft.subscribe, storedDraft.get)
  const { text, references, attachment } = draft
  const [isSubmitting, setIsSubmitting] = useState(false)
  const needsConnection = !useOnline() && !canQueue
  const change = (next: Partial<FieldDraft>) =>
    storedDraft.change({ ...storedDraft.get(), ...next })
  const dictation = useDictation({ text, onText: (spoken) => change({ text: spoken }) })
  const mention = dictation.isListening ? null : activeMentionQuery(text)
  const atCap = chatReferencesFull(references)
  const mentioned = useNotesToMention({ query: mention?.query ?? null, atCap })
  const canSend =
    canSendChatMessage(text, references) && !needsConnection && !isSubmitting && !isSending

  function type(typed: string): void {
    dictation.cancel()
    change({ text: typed })
  }

  async function send(): Promise<void> {
    if (!canSend) return
    dictation.cancel()
    setIsSubmitting(true)
    const isTaken = await onSend({
      content: chatSendText(text, references),
      ...(references.length > 0 && { referencedItemIds: references.map(({ id }) => id) }),
      ...(attachment && { attachment }),
    })
    setIsSubmitting(false)
    if (isTaken) storedDraft.change(draftAfter(draft, storedDraft.get()))
  }

  function mentionNote(note: NoteToLink): void {
    const { id, title } = note
    change({
      text: mention ? applyMentionPick(text, mention) : text,
      references: addChatReference(references, { id, title }),
    })
  }

  async function attach([source, ...others]: PickedSource[]): Promise<void> {
    if (!source) return
    if (others.length > 0) showMessage({ kind: 'failure', text: ONE_FILE })
    const taken = await chatAttachment(source)
    if ('problem' in taken) showMessage({ kind: 'failure', text: taken.problem })
    else change({ attachment: taken.attachment })
  }

  return (
    <View style={styles.composer}>
      <View style={[styles.card, cardSurface(theme)]} testID="chat-composer">
        <ComposerChips
          references={references}
          attachment={attachment}
          onRemoveNote={(removed) =>
            change({ references: references.filter(({ id }) => id !== removed.id) })
          }
          onRemoveFile={() => change({ attachment: null })}
        />
        {dictation.isListening ? (
          <Dictating text={text} dictation={dictation} />
        ) : (
          <View style={styles.row}>
            <OnLastLine>
              <View {...keepTextFocus}>
                <GlyphButton
                  label="Attach a file"
                  glyph={AttachIcon}
                  onPress={() => askForFiles((picked) => void attach(picked))}
                  style={styles.control}
                />
              </View>
            </OnLastLine>
            <ComposerField
              text={text}
              onChangeText={type}
              onEnter={() => {
                const [first] = mentioned.notes
                if (first) mentionNote(first)
                else void send()
              }}
              placeholder={needsConnection ? OFFLINE_PLACEHOLDER : placeholder}
              autoFocus={autoFocus}
            />
            <OnLastLine>
              <GlyphButton
                label="Dictate"
                glyph={RecordingSourceIcon}
                onPress={dictation.toggle}
                style={styles.control}
              />
              {isSending && onStop ? (
                <PlainPressable
                  target="glyph"
                  haptic="stopGeneration"
                  aria-label="Stop"
                  onPress={onStop}
                >
                  <StopGlyph />
                </PlainPressable>
              ) : (
                !needsConnection && (
                  <SendButton label="Send" disabled={!canSend} onPress={send} testID="chat-send" />
                )
              )}
            </OnLastLine>
          </View>
        )}
        <LengthCounter text={text} />
      </View>
      {/* While the field is empty, its placeholder says this. */}
      {needsConnection && text !== '' && (
        <MessageLine kind="failure" text={OFFLINE_PLACEHOLDER} announce />
      )}
      {dictation.problem && <MessageLine kind="failure" {...dictation.problem} announce />}
      {mention && <MentionPicker mentioned={mentioned} onPick={mentionNote} />}
    </View>
  )
}

/** As high as one line of the text field, at any text size, so that the buttons line up with the text. */
function OnLastLine({ children }: { children: ReactNode }) {
  return (
    <View style={styles.line}>
      <AppText aria-hidden type="body" style={styles.lineHeight}>
        {'\u200b'}
      </AppText>
      {children}
    </View>
  )
}

function LengthCounter({ text }: { text: string }) {
  const { secondary, danger } = useTheme().color
  const { remaining, showCounter, overLimit } = composerLengthState(text)
  if (!showCounter) return null
  return (
    <AppText
      type="caption"
      color={overLimit ? danger : secondary}
      tabular
      aria-label={`${remaining} characters left`}
      style={styles.counter}
    >
      {remaining}
    </AppText>
  )
}

const styles = StyleSheet.create({
  composer: { flex: 1, gap: space.s2 },
  card: { borderRadius: COMPOSER.radius, minHeight: COMPOSER.minHeight },
  row: { flexDirection: 'row', alignItems: 'flex-end', paddingHorizontal: 5 },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  lineHeight: { width: 0, paddingVertical: COMPOSER.paddingY },
  control: { width: size.control, height: size.control },
  counter: { alignSelf: 'flex-end', paddingRight: space.s4, paddingBottom: space.s2 },
})
