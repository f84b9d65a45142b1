import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { RecordingSourceIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { spokenDraft } from './spokenDraft'
import type { RecorderOnScreen } from './useNoteRecorder'

type Props = { draft: NoteDraft; voice: RecorderOnScreen }

/** Begins to record into the unfinished note. */
export function RecordIntoDraft({ draft, voice }: Props) {
  const { secondary } = useTheme().color
  return (
    <PlainPressable
      target="glyph"
      aria-label="Record"
      onPress={() => voice.start(() => spokenDraft(draft))}
      style={styles.mark}
    >
      <RecordingSourceIcon color={secondary} size={icon.tool} />
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  mark: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
  },
})
