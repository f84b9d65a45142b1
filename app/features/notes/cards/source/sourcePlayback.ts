import type { SourceMoment } from '@fendles/app/parts/notes/addedText'
import { seekSecondsFor } from '@fendles/core/links/momentLinks'
import { parseWebAddress } from '@fendles/core/links/webAddress'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { isVideo, mediaPlan } from './mediaPlan'

/** Where the source's video can be played: on its card, on its site, or nowhere. */
type SourcePlayback = { kind: 'here'; videoId: string } | { kind: 'there' | 'nowhere' }

export function sourcePlayback({ media, kind, url }: NoteSource): SourcePlayback {
  const video = mediaPlan(media).find(isVideo)
  if (video?.plays === 'here') return { kind: 'here', videoId: video.key }
  const isPlayable = (video !== undefined || kind === 'video') && parseWebAddress(url.trim())
  return { kind: isPlayable ? 'there' : 'nowhere' }
}

/** The start time in seconds if a link in the note leads to a moment of its source. Otherwise null. */
export function momentInSource(link: string, source: NoteSource): number | null {
  return sourcePlayback(source).kind === 'nowhere' ? null : seekSecondsFor(link, source.url)
}

/** The moment to store with text that is added to the note. Null if no link can lead to that moment. */
export function linkableMoment(sourceUrl: string, startSec: number | null): SourceMoment | null {
  return startSec !== null && parseWebAddress(sourceUrl) ? { sourceUrl, startSec } : null
}
