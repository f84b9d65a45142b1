import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { failure } from '@fendles/core/wording/failure'
import { useQuery } from '@tanstack/react-query'
import { useEvent, useEventListener } from 'expo'
import { useIsFocused } from 'expo-router'
import { useVideoPlayer, type VideoPlayer, VideoView } from 'expo-video'
import { useEffect, useEffectEvent, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ClipFrame, type ClipSize } from './ClipFrame'
import { clipAddressQuery } from './clipAddress'
import { clipProgress, isClipOver, type StepClip } from './stepClip'

type Props = {
  clip: StepClip
  size: ClipSize
  still: string | undefined
  onEnd(): void
  onRetry(): void
}

const FAILED = failure({ verb: 'play this step' })
/** Show an error if a clip hasn't loaded by then. The video player itself has no timeout. */
const LOADING_TIMEOUT_MS = 30_000

export function PlayingClip(props: Props) {
  const { clip, size, still, onRetry } = props
  const failureText = useOnline() ? FAILED : RECIPE_WORDING.needsConnection
  const { data: address, isStale, isError } = useQuery(clipAddressQuery(useClient(), clip))
  // Downloading the video changes `address`. Keep the first one, so that playback doesn't restart.
  const [opened, setOpened] = useState<string | null>(null)
  // A stale address is the server's, which can't be reached offline and expires.
  if (address && !isStale && opened === null) setOpened(address)
  if (opened !== null) return <ClipPlayer {...props} address={opened} failureText={failureText} />
  const problem = isError ? failureText : null
  return (
    <ClipFrame
      size={size}
      still={still}
      mark={isError ? 'play' : 'busy'}
      problem={problem}
      label={problem ?? 'Opening'}
      onPress={onRetry}
      testID={`clip-${clip.stepId}`}
    />
  )
}

type PlayerProps = Props & {
  address: string
  failureText: string
}

function ClipPlayer({ clip, size, still, address, failureText, onEnd, onRetry }: PlayerProps) {
  const { startSeconds } = clip
  const player = useVideoPlayer(address, (made) => {
    made.timeUpdateEventInterval = 0.1
  })
  const { status } = useEvent(player, 'statusChange', { status: player.status })
  const { isPlaying } = useEvent(player, 'playingChange', { isPlaying: player.playing })
  const time = useEvent(player, 'timeUpdate')
  const seconds = time?.currentTime ?? startSeconds
  // Stays true during later buffering, so that the clip doesn't jump back to its start.
  const [isReady, setReady] = useState(false)
  if (status === 'readyToPlay' && !isReady) setReady(true)
  const isLoading = !isReady || status === 'loading'
  const [isGivenUp, setGivenUp] = useState(false)
  const hasFailed = status === 'error' || isGivenUp
  useEffect(() => {
    if (isReady) return
    const waiting = setTimeout(setGivenUp, LOADING_TIMEOUT_MS, true)
    return () => clearTimeout(waiting)
  }, [isReady])

  useEffect(() => {
    // Some phones ignore a seek before the video has loaded.
    if (isReady && !isGivenUp) playFrom(player, startSeconds)
  }, [player, isReady, isGivenUp, startSeconds])

  // The page stays mounted below other pages, where the clip would still be heard.
  const isCovered = !useIsFocused()
  useEffect(() => {
    if (isCovered && isPlaying) player.pause()
  }, [player, isCovered, isPlaying])

  const isOver = isClipOver(clip, seconds)
  const end = useEffectEvent(onEnd)
  useEffect(() => {
    if (!isOver) return
    player.pause()
    end()
  }, [player, isOver])
  // The last reported position may be too far from the end if the clip ends with its video.
  useEventListener(player, 'playToEnd', onEnd)

  const toggle = () => {
    if (hasFailed) onRetry()
    else if (isPlaying) player.pause()
    else player.play()
  }
  return (
    <ClipFrame
      size={size}
      still={still}
      // Rendered before it is visible, because browsers only load a video that is on the page.
      video={
        <View style={[styles.video, !isReady && styles.loading]}>
          <VideoView
            player={player}
            nativeControls={false}
            contentFit="cover"
            style={styles.fill}
          />
        </View>
      }
      mark={hasFailed ? 'play' : isLoading ? 'busy' : isPlaying ? 'pause' : 'play'}
      problem={hasFailed ? failureText : null}
      progress={isReady ? clipProgress(clip, seconds) : undefined}
      label={isPlaying ? 'Pause' : 'Watch this step'}
      onPress={toggle}
      testID={`clip-${clip.stepId}`}
    />
  )
}

function playFrom(player: VideoPlayer, seconds: number): void {
  player.currentTime = seconds
  player.play()
}

const styles = StyleSheet.create({
  video: { ...StyleSheet.absoluteFill, pointerEvents: 'none' },
  loading: { opacity: 0 },
  fill: { width: '100%', height: '100%' },
})
