/** `text` is a media type, file name or address. Null if it isn't an MP4 or QuickTime video. */
export function videoMimeOf(text: string | null): 'video/mp4' | 'video/quicktime' | null {
  if (text === null) return null
  if (/video\/quicktime|\.mov(\?|$)/i.test(text)) return 'video/quicktime'
  return /video\/(mp4|mpeg4|x-m4v)|\.(mp4|m4v)(\?|$)/i.test(text) ? 'video/mp4' : null
}
