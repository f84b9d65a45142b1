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

/** The second at which a link starts the source's video: 75 for "#t=75". Null for other links. */
export function momentInSource(link: string, source: NoteSource): number | null {
  return sourcePlayback(source).kind === 'nowhere' ? null : seekSecondsFor(link, source.url)
}

/** When text from the source is added to the note, it links to this moment. */
export function linkableMoment(sourceUrl: string, startSec: number | null): SourceMoment | null {
  return startSec !== null && parseWebAddress(sourceUrl) ? { sourceUrl, startSec } : null
}
