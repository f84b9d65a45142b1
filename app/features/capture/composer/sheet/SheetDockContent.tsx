import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { DraftRecorder } from '@fendles/app/parts/voice/DraftRecorder'
import { DraftRecordings } from '@fendles/app/parts/voice/DraftRecordings'
import { spokenDraft } from '@fendles/app/parts/voice/spokenDraft'
import type { RecorderOnScreen } from '@fendles/app/parts/voice/useNoteRecorder'
import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { AppText } from '@fendles/design'
import { SendButton } from '@fendles/design/controls/SendButton'
import { AttachIcon, type Glyph, RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { CaptureChips } from '../../chips/CaptureChips'
import { DraftFiles } from '../../files/DraftFiles'
import type { SheetView } from '../composerViews'
import { DraftWork } from '../DraftWork'

type Props = SheetView & {
  draft: NoteDraft | null
  voice: RecorderOnScreen
  focusText(): void
  onAddFiles(): void
}

/** Shown below the note's text while the sheet isn't expanded to a full page. */
export function SheetDockContent({ problem, draft, voice, focusText, ...actions }: Props) {
  const { color } = useTheme()
  const { canSend, onSend, onDiscard, onAddFiles } = actions
  return (
    <View style={screenColumn}>
      {problem && <MessageLine kind="failure" text={problem} announce />}
      {draft && <DraftFiles draft={draft} />}
      {draft && <DraftRecordings draft={draft} />}
      {draft && <CaptureChips draft={draft} focusText={focusText} />}
      {draft && !voice.state && (
        <View style={styles.work}>
          <DraftWork noteId={draft.noteId} tidying={voice.tidying} />
        </View>
      )}
      {voice.state ? (
        <DraftRecorder {...voice} state={voice.state} />
      ) : (
        <View style={styles.row}>
          {draft && (
            <>
              <DockMark label="Add files" glyph={AttachIcon} onPress={onAddFiles} />
              <DockMark
                label="Record a voice note"
                glyph={RecordingSourceIcon}
                onPress={() => voice.start(() => spokenDraft(draft))}
              />
            </>
          )}
          {onDiscard && (
            <PlainPressable
              target="chip"
              onPress={onDiscard}
              style={styles.discard}
              testID="composer-discard"
            >
              <AppText type="subhead" color={color.secondary}>
                Discard
              </AppText>
            </PlainPressable>
          )}
          <View style={styles.between} />
          <SendButton
            label="Save the note"
            disabled={!canSend}
            onPress={onSend}
            testID="composer-send"
          />
        </View>
      )}
    </View>
  )
}

type DockMarkProps = { label: string; glyph: Glyph; onPress(): void }

/** An icon button below the text of a new note, such as "Add files". */
function DockMark({ label, glyph: Drawing, onPress }: DockMarkProps) {
  const { secondary } = useTheme().color
  return (
    <PlainPressable target="glyph" aria-label={label} onPress={onPress} style={styles.mark}>
      <Drawing color={secondary} size={icon.tool} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  work: { paddingTop: space.s2, paddingHorizontal: space.s5 },
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: space.s5,
    paddingVertical: space.s2,
  },
  between: { flex: 1 },
  discard: { marginStart: space.s2 },
  mark: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
