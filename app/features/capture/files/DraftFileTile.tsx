import { fileName, fileType } from '@fendles/app/parts/files/noteFileTiles'
import type { Thumbnail } from '@fendles/app/parts/files/useThumbnails'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { AppText } from '@fendles/design'
import { ClearIcon, PlayIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius } from '@fendles/design/tokens'
import { Image } from 'expo-image'
import { StyleSheet, View } from 'react-native'

type Props = { file: NoteFile; thumbnail: Thumbnail; onOpen(): void; onRemove(): void }

export function DraftFileTile({ file, thumbnail, onOpen, onRemove }: Props) {
  const { well, secondary, sheet, ink } = useTheme().color
  const { kind } = file
  const isPicture = kind === 'image' || kind === 'video'
  return (
    <View>
      <PlainPressable
        target="row"
        aria-label={isPicture ? PICTURES[kind] : `Attached file, ${fileName(file)}`}
        onPress={onOpen}
        style={[styles.face, { backgroundColor: well }]}
      >
        {typeof thumbnail === 'object' && (
          <Image source={{ uri: thumbnail.data }} style={StyleSheet.absoluteFill} />
        )}
        {kind === 'video' && (
          <View>
            <PlayIcon color="white" size={icon.row} />
          </View>
        )}
        {(!isPicture || thumbnail === 'missing') && (
          <AppText type="caption" color={secondary}>
            {fileType(file)}
          </AppText>
        )}
      </PlainPressable>
      <PlainPressable
        target="glyph"
        aria-label={isPicture ? REMOVE[kind] : 'Remove the file'}
        onPress={onRemove}
        style={[styles.remove, { backgroundColor: sheet }]}
      >
        <ClearIcon color={ink} size={12} />
      </PlainPressable>
    </View>
  )
}

const PICTURES = { image: 'Attached image', video: 'Attached video' }
const REMOVE = { image: 'Remove the photo', video: 'Remove the video' }

const styles = StyleSheet.create({
  face: {
    width: 64,
    height: 64,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
    borderRadius: radius.md,
  },
  // At the corner, so that the rest of the picture can be tapped to open it.
  remove: {
    position: 'absolute',
    top: -6,
    right: -6,
    width: 20,
    height: 20,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
})
