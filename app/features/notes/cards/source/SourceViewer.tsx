import { usePagePicture } from '@fendles/app/parts/files/usePagePicture'
import { ViewerLayer } from '@fendles/app/parts/files/viewer/ViewerLayer'
import { ViewerPages, type ViewerPagesHandle } from '@fendles/app/parts/files/viewer/ViewerPages'
import { ViewerSteps } from '@fendles/app/parts/files/viewer/ViewerSteps'
import { ZoomablePicture } from '@fendles/app/parts/files/viewer/ZoomablePicture'
import type { SourceMedia } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { type ComponentProps, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'

type Props = {
  pictures: readonly SourceMedia[]
  /** The index of the picture to show first. */
  first: number
  onClose(): void
}

export function SourceViewer({ pictures, first, onClose }: Props) {
  const pages = useRef<ViewerPagesHandle>(null)
  const [currentIndex, setCurrentIndex] = useState(first)
  const [isZoomed, setZoomed] = useState(false)
  const steps = (
    <ViewerSteps
      noun="picture"
      index={currentIndex}
      count={pictures.length}
      onShow={(index) => pages.current?.goTo(index)}
    />
  )
  return (
    <ViewerLayer onClose={onClose} testID="source-viewer" steps={steps}>
      <ViewerPages
        ref={pages}
        pages={pictures}
        first={first}
        index={currentIndex}
        isZoomed={isZoomed}
        onTurn={setCurrentIndex}
        renderPage={({ url }, index) => (
          <StoredPicture
            url={url}
            label={`Picture ${index + 1} of ${pictures.length}`}
            isShown={index === currentIndex}
            onZoom={setZoomed}
            onClose={onClose}
          />
        )}
      />
    </ViewerLayer>
  )
}

type PictureProps = Omit<ComponentProps<typeof ZoomablePicture>, 'address' | 'onError'> & {
  url: string | null
}

function StoredPicture({ url, ...page }: PictureProps) {
  const { uri, onError } = usePagePicture(url)
  if (uri !== null) return <ZoomablePicture key={uri} address={uri} onError={onError} {...page} />
  return (
    <View style={styles.broken}>
      <AppText type="subhead">{PICTURE_FAILED}</AppText>
    </View>
  )
}

export const PICTURE_FAILED = 'This picture couldn’t be loaded'

const styles = StyleSheet.create({
  broken: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
