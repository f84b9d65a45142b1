import type { SourceMedia } from '@fendles/core/wire/noteSource'
import { AppText } from '@fendles/design'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ViewerLayer } from '../../../../parts/files/viewer/ViewerLayer'
import { ViewerPages } from '../../../../parts/files/viewer/ViewerPages'
import { ZoomablePicture } from '../../../../parts/files/viewer/ZoomablePicture'

type Props = {
  pictures: readonly SourceMedia[]
  /** The place of the one to begin with. */
  first: number
  onClose(): void
}

/** The pictures of a source, each as large as the screen. */
export function SourceViewer({ pictures, first, onClose }: Props) {
  const [isZoomed, setZoomed] = useState(false)
  return (
    <ViewerLayer onClose={onClose} testID="source-viewer">
      <ViewerPages
        pages={pictures}
        first={first}
        isZoomed={isZoomed}
        renderPage={({ url }, at) => (
          <ZoomablePicture
            address={url ?? ''}
            label={`Picture ${at + 1} of ${pictures.length}`}
            broken={
              <View style={styles.broken}>
                <AppText type="subhead">This picture couldn’t be loaded</AppText>
              </View>
            }
            onZoom={setZoomed}
            onClose={onClose}
          />
        )}
      />
    </ViewerLayer>
  )
}

const styles = StyleSheet.create({
  broken: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
