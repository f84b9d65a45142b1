import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import type { SourceMedia } from '@fendles/core/wire/noteSource'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { useEffect, useState } from 'react'
import { Image, StyleSheet } from 'react-native'

type Props = { picture: SourceMedia; label: string; onFailed(): void; onPress(): void }

export function SourcePicture({ picture, label, onFailed, onPress }: Props) {
  const { wellDeep } = useTheme().color
  const { uri, ...events } = usePagePicture(picture.url, onFailed)
  const aspectRatio = useAspectRatio(picture) ?? DEFAULT_ASPECT_RATIO
  return (
    <PlainPressable target="row" aria-label={label} onPress={onPress}>
      <Image
        {...events}
        source={{ uri: uri ?? undefined }}
        resizeMode="contain"
        style={[styles.picture, { aspectRatio, backgroundColor: wellDeep }]}
      />
    </PlainPressable>
  )
}

const DEFAULT_ASPECT_RATIO = 4 / 3

/** Null until the picture has been loaded, if the server didn't send its size. */
function useAspectRatio({ url, width, height }: SourceMedia): number | null {
  const [measured, setMeasured] = useState<number | null>(null)
  const storedRatio = width && height ? width / height : null
  useEffect(() => {
    if (storedRatio !== null || !url) return
    // The `Image` in `SourcePicture` reports failures.
    Image.getSize(
      url,
      (wide, high) => setMeasured(wide / high),
      () => {},
    )
  }, [storedRatio, url])
  return storedRatio ?? measured
}

const styles = StyleSheet.create({ picture: { width: '100%', borderRadius: radius.md } })
