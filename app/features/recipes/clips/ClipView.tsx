import { useClient } from '@fendles/app/base/library/useClient'
import { useRead } from '@fendles/app/base/library/useRead'
import { fileRead } from '@fendles/client/reads/files/noteFiles'
import { useQuery } from '@tanstack/react-query'
import { useState } from 'react'
import { ClipFrame, type ClipSize } from './ClipFrame'
import { clipStillQuery } from './clipAddress'
import { PlayingClip } from './PlayingClip'
import type { StepClip } from './stepClip'

type Props = {
  clip: StepClip
  size: ClipSize
  /** The screen decides which clip plays. */
  isPlaying: boolean
  onPlay(): void
  onEnd(): void
}

/** A clip that shows how a step is done. Renders nothing if the video was deleted from its note. */
export function ClipView({ isPlaying, ...props }: Props) {
  const { clip, size, onPlay } = props
  const [attempt, setAttempt] = useState(0)
  const { data: file } = useRead(fileRead(clip.mediaId))
  const { data: still } = useQuery({
    ...clipStillQuery(useClient(), clip),
    enabled: file.length > 0,
  })
  if (file.length === 0) return null
  if (isPlaying) {
    // A new key creates a new player.
    const retry = () => setAttempt(attempt + 1)
    return <PlayingClip key={attempt} {...props} still={still} onRetry={retry} />
  }
  return (
    <ClipFrame
      size={size}
      still={still}
      mark="play"
      label="Watch this step"
      onPress={onPlay}
      testID={`clip-${clip.stepId}`}
    />
  )
}
