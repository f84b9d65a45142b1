import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import { withFileNames } from '@fendles/core/files/fileLinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { ACTION } from '@fendles/core/wording/action'
import { AppText } from '@fendles/design'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { useReadWait } from '@fendles/design/skeleton/useReadWait'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { ScrollView, StyleSheet, View } from 'react-native'
import { useRead } from '../../base/library/useRead'
import { NoteOnPage, type NoteOnPageProps, type NoteOptions } from './NoteOnPage'
import type { OpenedNote } from './useOpenedNote'

type Props = Omit<NoteOnPageProps, 'noteOptions'> & {
  noteId: NoteId
  opened: OpenedNote
  /** Null until the screen has loaded the options. */
  noteOptions: NoteOptions | null
}

export function NoteEditorCore({ noteId, opened, noteOptions, ...page }: Props) {
  const { text, snapshot } = opened
  const status = snapshot?.status
  // `newerText` is set while the document lacks the latest changes. It can't be edited then.
  const isReady = text !== null && snapshot?.phase === 'ready' && snapshot.newerText === null
  // While loading, show nothing, because text stored on the phone loads almost immediately.
  const isHeldUp = snapshot !== null && snapshot.phase !== 'loading' && !isReady
  // `useReadWait` stays true a little longer than the wait, but the note is shown as soon as it is ready.
  const isWaiting = useReadWait(isHeldUp) && isHeldUp
  /** A message above the note, for example that it couldn't be saved. */
  const band = status?.band ?? null
  return (
    <View style={styles.editor}>
      {band !== null && (
        <MessageLine
          kind={status?.badge === 'deleted' ? 'receipt' : 'failure'}
          text={band}
          action={
            status?.canRetry ? { label: ACTION.tryAgain, onPress: () => text?.retry() } : null
          }
          announce
          testID="note-band"
        />
      )}
      {/* `edition` changes when the note gets a new document, which must be opened again. */}
      {isReady && noteOptions && (
        <NoteOnPage key={snapshot.edition} {...page} text={text} noteOptions={noteOptions} />
      )}
      {isWaiting && (
        <WaitingText
          noteId={noteId}
          text={snapshot?.newerText ?? null}
          isExplained={band !== null || status?.readOnlyReason !== null}
        />
      )}
    </View>
  )
}

type WaitingProps = {
  noteId: NoteId
  /** If null, the text stored in the note's database row is shown. */
  text: string | null
  /** If false, a line says that the note is being prepared for editing. */
  isExplained: boolean
}

function WaitingText({ noteId, text, isExplained }: WaitingProps) {
  const { secondary } = useTheme().color
  const { data: saved } = useRead(noteTextRead(noteId))
  return (
    <ScrollView contentContainerStyle={styles.text} testID="note-waiting">
      {!isExplained && (
        <AppText type="footnote" color={secondary} role="status">
          Getting this note ready to edit…
        </AppText>
      )}
      <AppText type="body" selectable>
        {withFileNames(text ?? saved[0]?.content ?? '')}
      </AppText>
    </ScrollView>
  )
}

const styles = StyleSheet.create({
  editor: { flex: 1 },
  text: { padding: space.s5, gap: space.s3 },
})
