import { useEvent } from 'expo'
import { useIsFocused } from 'expo-router'
import { useVideoPlayer, type VideoPlayer, VideoView } from 'expo-video'
import { useContext, useEffect, useEffectEvent, useState } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { HandledRailContext } from '../rail/RailHandle'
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
  // Later pauses to load more of it don't take the person back to where it began.
  const [isReady, setReady] = useState(false)
  if (status === 'readyToPlay' && !isReady) setReady(true)

  useEffect(() => {
    // Some phones forget a moment that is asked for before they know the video.
    if (isReady) playFrom(player, request.startSec)
  }, [player, isReady, request])

  // The card stays there, and would be heard, under the next page and once the cards are closed.
  const areCardsOpen = (useContext(HandledRailContext)?.rail.rest ?? 0) > 0
  const isCovered = !useIsFocused() || !areCardsOpen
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
