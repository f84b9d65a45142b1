import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { withAlpha } from '@fendles/design/colour/colourText'
import {
  AlertIcon,
  ClearIcon,
  DeleteIcon,
  FindInTextIcon,
  ShareIcon,
} from '@fendles/design/glyphs/icons'
import { useTheme } from '@fendles/design/theme/useTheme'
import { space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { confirmDeleteFile, shareOrSave, showFileMenu } from '../fileActions'
import { FileTextSheet, useStoredFile } from './FileTextSheet'
import { ViewerButton } from './ViewerButton'
import { ViewerSteps } from './ViewerSteps'

type Props = {
  file: NoteFile
  index: number
  count: number
  onShow(index: number): void
  onClose(): void
}

export function ViewerBar({ file, index, count, onShow, onClose }: Props) {
  const client = useClient()
  const { top } = useSafeAreaInsets()
  const { ground } = useTheme().color
  const stored = useStoredFile(file)
  // No text is extracted from videos.
  const hasText = file.kind !== 'video' && stored !== undefined
  const [isReading, setReading] = useState(false)
  return (
    <View style={[styles.bar, { paddingTop: top, backgroundColor: withAlpha(ground, 0.6) }]}>
      <ViewerButton label="Close image viewer" glyph={ClearIcon} onPress={onClose} />
      <View style={styles.centre}>
        <ViewerSteps noun="file" index={index} count={count} onShow={onShow} />
      </View>
      {file.upload === 'failed' && (
        <ViewerButton
          label="Not uploaded"
          glyph={AlertIcon}
          onPress={() => showFileMenu(client, file)}
        />
      )}
      {hasText && (
        <>
          <ViewerButton
            label="Detected text"
            glyph={FindInTextIcon}
            onPress={() => setReading(true)}
          />
          <FileTextSheet stored={stored} visible={isReading} onClose={() => setReading(false)} />
        </>
      )}
      <ViewerButton label="Share" glyph={ShareIcon} onPress={() => shareOrSave(client, file)} />
      {!file.isTheirs && (
        <ViewerButton
          label="Delete"
          glyph={DeleteIcon}
          onPress={() => confirmDeleteFile(client, file)}
        />
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    flexDirection: 'row',
    paddingHorizontal: space.s2,
  },
  centre: { flex: 1, flexDirection: 'row', alignItems: 'center', justifyContent: 'center' },
})
