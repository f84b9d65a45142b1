import type { NoteDraft } from '@fendles/client/note-text/noteDraft'
import { AttachIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, size } from '@fendles/design/tokens'
import { StyleSheet } from 'react-native'
import { useClient } from '../../library/useClient'
import { askForDraftFiles } from './askForDraftFiles'

type Props = { draft: NoteDraft; onFailure(message: string): void }

/** Asks for files to put into the unfinished note. */
export function AddDraftFiles({ draft, onFailure }: Props) {
  const { files } = useClient()
  const { secondary } = useTheme().color
  const ask = () => askForDraftFiles(files, draft, onFailure)
  return (
    <PlainPressable target="glyph" aria-label="Add files" onPress={ask} style={styles.mark}>
      <AttachIcon color={secondary} size={icon.tool} />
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
