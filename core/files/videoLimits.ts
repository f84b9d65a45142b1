import { VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS } from '../ids/limits'

type VideoLimitProblem = 'too_large' | 'too_long'

/** `text` is a media type, file name or address. Null if it isn't an MP4 or QuickTime video. */
export function videoMimeOf(text: string | null): 'video/mp4' | 'video/quicktime' | null {
  if (text === null) return null
  if (/video\/quicktime|\.mov(\?|$)/i.test(text)) return 'video/quicktime'
  return /video\/(mp4|mpeg4|x-m4v)|\.(mp4|m4v)(\?|$)/i.test(text) ? 'video/mp4' : null
}

/** Unknown values pass. The server checks the size again, but not the length. */
export function videoLimitProblem(video: {
  byteSize: number | null
  durationSec: number | null
}): VideoLimitProblem | null {
  if ((video.byteSize ?? 0) > VIDEO_UPLOAD_MAX_BYTES) return 'too_large'
  return (video.durationSec ?? 0) > VIDEO_UPLOAD_MAX_SECONDS ? 'too_long' : null
}

export const VIDEO_LIMIT_WORDING: Record<VideoLimitProblem, string> = {
  too_large: `it's over ${Math.round(VIDEO_UPLOAD_MAX_BYTES / 1024 ** 2)} MB`,
  too_long: `it's over ${Math.round(VIDEO_UPLOAD_MAX_SECONDS / 60)} minutes`,
}

/**
 * Rounds up, so that a video is never stored as shorter than it is. Null for 0, which pickers report if they don't know
 * the length.
 */
export function wholeSecondsFromMs(ms: number | null): number | null {
  return ms !== null && ms > 0 ? Math.ceil(ms / 1000) : null
}
