import { VIDEO_UPLOAD_MAX_BYTES, VIDEO_UPLOAD_MAX_SECONDS } from '../limits/limits'

type VideoLimitProblem = 'too_large' | 'too_long'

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
