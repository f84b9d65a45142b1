import { openLink } from '@fendles/app/base/links/openLink'
import { externalSeekUrl } from '@fendles/core/links/momentLinks'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { useState } from 'react'
import { useNotePageActions, useProvideNotePageAction } from '../../pageActions'
import type { VideoBlock } from './mediaPlan'
import { momentInSource, sourcePlayback } from './sourcePlayback'

/** Without a start time, the video continues where it was paused. */
export type PlayRequest = { videoId: string; startSec: number | null }

export type SourcePlayer = {
  /** Null until a video on the card is played. */
  request: PlayRequest | null
  play(video: VideoBlock): void
  /** Plays the video from `startSec`. Null if the source has no video that can be played. */
  seek: ((startSec: number) => void) | null
}

/** Plays the videos of a note's source. Links in the note, such as `…#t=75`, start the video at that second. */
export function useSourcePlayer(source: NoteSource): SourcePlayer {
  const [request, setRequest] = useState<PlayRequest | null>(null)
  const page = useNotePageActions()
  const playback = sourcePlayback(source)
  const { url, platform } = source

  function play({ key, plays }: VideoBlock): void {
    if (plays === 'here') setRequest({ videoId: key, startSec: null })
    else void openLink(url)
  }
  function seek(startSec: number): void {
    if (playback.kind === 'here') setRequest({ videoId: playback.videoId, startSec })
    else void openLink(externalSeekUrl(url, startSec, platform))
  }
  function seekSource(link: string): boolean {
    const startSec = momentInSource(link, source)
    if (startSec === null) return false
    if (playback.kind === 'here') page.openCard('source')
    seek(startSec)
    return true
  }
  useProvideNotePageAction('seekSource', seekSource)
  return { request, play, seek: playback.kind === 'nowhere' ? null : seek }
}
