import type { SourceMoment } from '@fendles/app/parts/notes/addedText'
import { seekSecondsFor } from '@fendles/core/links/momentLinks'
import { parseWebAddress } from '@fendles/core/links/webAddress'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { isVideo, mediaPlan } from './mediaPlan'

/** Where the video of a source plays: on its card, or on the site it is from. */
type SourcePlayback = { kind: 'here'; videoId: string } | { kind: 'there' | 'nowhere' }

export function sourcePlayback({ media, kind, url }: NoteSource): SourcePlayback {
  const video = mediaPlan(media).find(isVideo)
  if (video?.plays === 'here') return { kind: 'here', videoId: video.key }
  const isPlayable = (video !== undefined || kind === 'video') && parseWebAddress(url.trim())
  return { kind: isPlayable ? 'there' : 'nowhere' }
}

/** The second that a link in the note's words means; null unless it is a moment of the source. */
export function momentInSource(link: string, source: NoteSource): number | null {
  return sourcePlayback(source).kind === 'nowhere' ? null : seekSecondsFor(link, source.url)
}

/** What the note is told of a moment; null where no link can lead to it. */
export function momentToKeep(sourceUrl: string, startSec: number | null): SourceMoment | null {
  return startSec !== null && parseWebAddress(sourceUrl) ? { sourceUrl, startSec } : null
}
