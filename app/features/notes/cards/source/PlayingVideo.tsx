import { useEvent } from 'expo'
import { useIsFocused } from 'expo-router'
import { useVideoPlayer, type VideoPlayer, VideoView } from 'expo-video'
import { useContext, useEffect, useEffectEvent, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { RailHandleContext } from '../rail/RailHandle'
import type { PlayRequest } from './useSourcePlayer'

type Props = {
  url: string
  request: PlayRequest
  onFailed(): void
  style: StyleProp<ViewStyle>
}

export function PlayingVideo({ url, request, onFailed, style }: Props) {
  const player = useVideoPlayer(url)
  const { status } = useEvent(player, 'statusChange', { status: player.status })
  // Stays true when the video has to buffer again. Otherwise playback would jump back to the requested moment.
  const [isReady, setReady] = useState(false)
  if (status === 'readyToPlay' && !isReady) setReady(true)

  useEffect(() => {
    // Some phones ignore a requested position until the video is ready.
    if (isReady) playFrom(player, request.startSec)
  }, [player, isReady, request])

  // Pause when the cards are closed or another card or page is opened. The video stays mounted then, so the sound would
  // go on.
  const railContext = useContext(RailHandleContext)
  const isRailOpen = railContext !== null && railContext.rail.snapIndex > 0
  const isCardShown = isRailOpen && railContext.tabs[railContext.pager.page]?.kind === 'source'
  const isCovered = !useIsFocused() || !isCardShown
  useEffect(() => {
    if (isCovered) player.pause()
  }, [player, isCovered])

  const tellFailure = useEffectEvent(onFailed)
  useEffect(() => {
    if (status === 'error') tellFailure()
  }, [status])
  return <VideoView player={player} contentFit="contain" style={style} />
}

function playFrom(player: VideoPlayer, startSec: number | null): void {
  if (startSec !== null) player.currentTime = startSec
  player.play()
}
