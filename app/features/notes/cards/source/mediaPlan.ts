import type { SourceMedia } from '@fendles/core/wire/noteSource'

export type VideoBlock = {
  kind: 'video'
  key: string
  video: SourceMedia
  poster: SourceMedia | null
  /** Videos that our server doesn't store, or that the app can't play itself, are played on their site. */
  plays: 'here' | 'there'
  durationSec: number | null
}

type PictureBlock = { kind: 'picture'; key: string; picture: SourceMedia }

/** A picture that our server doesn't store. `link` opens it on its own site, if possible. */
type MissingBlock = { kind: 'missing'; key: string; link: string | null }

export type MediaBlock = VideoBlock | PictureBlock | MissingBlock

/**
 * How to show a source's media. Pictures are only loaded from our own server, because loading them from their site
 * would tell that site who reads the note, and when.
 */
export function mediaPlan(media: readonly SourceMedia[]): MediaBlock[] {
  return media.flatMap((entry, index): MediaBlock[] => {
    if (entry.type === 'audio') return []
    if (entry.type === 'video') {
      const next = media[index + 1]
      const poster = next?.type === 'poster' && isStored(next) ? next : null
      return [videoBlock(entry, poster)]
    }
    const isPosterOfVideo = entry.type === 'poster' && media[index - 1]?.type === 'video'
    if (isPosterOfVideo) return []
    if (isStored(entry)) return [{ kind: 'picture', key: entry.id, picture: entry }]
    const link = entry.status === 'external' ? (entry.originalUrl ?? entry.url) : null
    return [{ kind: 'missing', key: entry.id, link }]
  })
}

function videoBlock(video: SourceMedia, poster: SourceMedia | null): VideoBlock {
  return {
    kind: 'video',
    key: video.id,
    video,
    poster,
    plays: isStored(video) && video.playable !== 'external' ? 'here' : 'there',
    durationSec: video.durationSec || null,
  }
}

function isStored({ status, url }: SourceMedia): boolean {
  return status === 'stored' && !!url?.trim()
}

export function isVideo(block: MediaBlock): block is VideoBlock {
  return block.kind === 'video'
}
