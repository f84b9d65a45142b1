import type { PageMessage } from '@fendles/core/editor-messages/pageMessages'
import { AppText } from '@fendles/design'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { untouchable } from '@fendles/design/motion/untouchable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated, { useAnimatedStyle } from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { useActiveTimezone } from '../../dates/useActiveTimezone'
import { NoteOnPage } from '../../editor/NoteOnPage'
import { useReadingTextSize } from '../../editor/useReadingTextSize'
import { showMessage } from '../../frame/appMessage'
import { screenColumn } from '../../frame/chrome/screenColumn'
import { NoteNavBar } from '../../notes/NoteNavBar'
import { noteDateLine } from '../../notes/noteDateLine'
import { DraftRecorder } from '../../voice/DraftRecorder'
import { DraftRecordings } from '../../voice/DraftRecordings'
import { RecordIntoDraft } from '../../voice/RecordIntoDraft'
import { CaptureChips } from '../chips/CaptureChips'
import { AddDraftFiles } from '../files/AddDraftFiles'
import { DraftFiles } from '../files/DraftFiles'
import type { ComposerView, PagePresentation } from './composerViews'
import { EarlyLetters } from './EarlyLetters'

type Props = {
  composer: ComposerView
  /** Given by a sheet that shows the page before it is one. */
  presentation?: PagePresentation
}

/** A new note, with all the room that a saved one has. */
export function NotePage({ composer, presentation }: Props) {
  const { state, page, editor, voice } = composer
  const { bottom } = useSafeAreaInsets()
  const [isScrolled, setScrolled] = useState(false)
  const barStyle = useAnimatedStyle(() => ({ opacity: presentation?.barOpacity.get() ?? 1 }))
  const isSheet = state.size === 'sheet'
  // Still there when the page goes, the mark would fade out where the page was.
  const hasDone = !isSheet && state.phase === 'open'

  const tellPickFailed = (message: string) => composer.dispatch({ type: 'pickFailed', message })

  function hear(message: PageMessage): void {
    if (message.type === 'scroll') setScrolled(message.offset > 0)
    editor.onMessage(message)
  }
  return (
    <View style={styles.page} testID="new-note">
      <Animated.View style={barStyle} {...(isSheet && untouchable)}>
        <NoteNavBar
          edge={isScrolled}
          onBack={page.onBack}
          onDone={hasDone ? page.onSave : undefined}
          doneLabel="Save the note"
        >
          {page.onDiscard && <Discard onPress={page.onDiscard} />}
        </NoteNavBar>
      </Animated.View>
      <View
        style={styles.words}
        onLayout={({ nativeEvent }) => presentation?.wordsTop.set(nativeEvent.layout.y)}
      >
        {page.notice && !isSheet && <MessageLine kind="failure" text={page.notice} announce />}
        <EarlyLetters text={editor.text} onHandOver={editor.writeOn} />
        <NewWords editor={{ ...editor, onMessage: hear }} hidesEmptyTitle={isSheet} />
      </View>
      {editor.text && !isSheet && (
        <View style={[screenColumn, { paddingBottom: bottom + space.s2 }]}>
          <DraftFiles draft={editor.text} />
          <DraftRecordings draft={editor.text} />
          {voice.state ? (
            <DraftRecorder {...voice} state={voice.state} />
          ) : (
            <View style={styles.tools}>
              <View style={styles.marks}>
                <AddDraftFiles draft={editor.text} onFailure={tellPickFailed} />
                <RecordIntoDraft draft={editor.text} voice={voice} />
              </View>
              <View style={styles.chips}>
                <CaptureChips text={editor.text} />
              </View>
            </View>
          )}
        </View>
      )}
    </View>
  )
}

type NewWordsProps = { editor: ComposerView['editor']; hidesEmptyTitle: boolean }

function NewWords({ editor, hidesEmptyTitle }: NewWordsProps) {
  const { textScale } = useReadingTextSize()
  const zone = useActiveTimezone()
  const [beganAt] = useState(() => new Date().toISOString())
  if (!editor.text || textScale === null) return null
  const head = { titlePlaceholder: 'Title', dateLine: noteDateLine(beganAt, zone) ?? '' }
  return (
    <NoteOnPage
      ref={editor.ref}
      text={editor.text}
      look={{ initialOffset: 0, options: { textScale, placeholder: 'Write something', head } }}
      autoFocus
      hidesEmptyTitle={hidesEmptyTitle}
      onMessage={editor.onMessage}
      onFailure={(text) => showMessage({ kind: 'failure', text })}
    />
  )
}

function Discard({ onPress }: { onPress(): void }) {
  const { secondary } = useTheme().color
  return (
    <PlainPressable target="chip" onPress={onPress} style={styles.discard} testID="note-discard">
      <AppText type="subhead" color={secondary}>
        Discard
      </AppText>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  words: { ...screenColumn, flex: 1 },
  tools: { flexDirection: 'row', alignItems: 'center', paddingLeft: space.s2 },
  // Chips have more room over them than under them.
  marks: { flexDirection: 'row', marginTop: space.s2 },
  chips: { flex: 1 },
  discard: { paddingHorizontal: 8 },
})
