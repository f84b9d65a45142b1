import type { NoteFile } from '@fendles/client/reads/files/noteFiles'
import { useEvent } from 'expo'
import { useVideoPlayer, VideoView } from 'expo-video'
import { useEffect } from 'react'
import { StyleSheet } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { FileCard } from './FileCard'
import { VIEWER_BAR_HEIGHT } from './viewerBarHeight'

type Props = { file: NoteFile; address: string; isShown: boolean }

export function VideoPage({ file, address, isShown }: Props) {
  const { top, bottom } = useSafeAreaInsets()
  const player = useVideoPlayer(address)
  const { status } = useEvent(player, 'statusChange', { status: player.status })
  useEffect(() => {
    if (isShown) player.play()
    else player.pause()
  }, [player, isShown])
  if (status === 'error') return <FileCard file={file} problem="Couldn’t play this video" />
  return (
    <VideoView
      player={player}
      contentFit="contain"
      style={[styles.video, { marginTop: top + VIEWER_BAR_HEIGHT, marginBottom: bottom }]}
    />
  )
}

const styles = StyleSheet.create({ video: { flex: 1 } })
