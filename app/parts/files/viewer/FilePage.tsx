import { whyNotOpened } from '@fendles/app/base/library/originalAddress'
import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { useState } from 'react'
import { ActivityIndicator, StyleSheet, View } from 'react-native'
import { useFileAddress } from '../fileAddress'
import { fileName } from '../noteFileTiles'
import { useIsConnected } from '../useIsConnected'
import { FileCard } from './FileCard'
import { PdfPage } from './PdfPage'
import { VideoPage } from './VideoPage'
import { ZoomablePicture } from './ZoomablePicture'

type Props = {
  file: NoteFile
  firstPage?: number
  isShown: boolean
  onZoom(isZoomed: boolean): void
  onClose(): void
}

export function FilePage({ file, ...page }: Props) {
  const { data: address, error, refetch } = useFileAddress(file)
  const isConnected = useIsConnected()
  if (address) return <OpenFile file={file} address={address} {...page} />
  if (error) {
    const problem = isConnected
      ? whyNotOpened(error, 'Couldn’t load this file')
      : 'This file isn’t on this device yet. Open it when you’re online.'
    return <FileCard file={file} problem={problem} onRetry={() => void refetch()} />
  }
  return (
    <View style={styles.wait}>
      <ActivityIndicator />
    </View>
  )
}

function OpenFile({ file, address, firstPage, ...page }: Props & { address: string }) {
  const [isBroken, setBroken] = useState(false)
  if (isBroken) return <FileCard file={file} problem="Couldn’t show this picture" />
  switch (file.kind) {
    case 'image':
      return (
        <ZoomablePicture
          address={address}
          label={fileName(file)}
          onError={() => setBroken(true)}
          {...page}
        />
      )
    case 'video':
      return <VideoPage file={file} address={address} isShown={page.isShown} />
    case 'pdf':
      return <PdfPage file={file} address={address} firstPage={firstPage} />
    case 'file':
      return <FileCard file={file} />
  }
}

const styles = StyleSheet.create({
  wait: { flex: 1, alignItems: 'center', justifyContent: 'center' },
})
