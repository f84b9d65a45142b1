import type { KeepOffer } from '@fendles/client/reads/notes/keepOffers'
import type { SourceKind } from '@fendles/core/wire/noteSource'

export type SourceNoun = NonNullable<KeepOffer['from']> | 'source'

const NOUNS: Partial<Record<SourceKind, SourceNoun>> = {
  video: 'video',
  image_post: 'post',
  carousel: 'post',
  thread: 'post',
  article: 'page',
  website: 'page',
  audio: 'recording',
}

export function offerSourceNoun(from: KeepOffer['from'], kind: SourceKind | null): SourceNoun {
  return from ?? (kind && NOUNS[kind]) ?? 'source'
}

export function offerLine(noun: SourceNoun): string {
  return `Found in the ${noun}`
}

const WHOLE: Partial<Record<SourceNoun, string>> = {
  video: 'The whole transcript',
  recording: 'The whole transcript',
  image: 'All the words in the image',
  page: 'The whole page',
  post: 'The caption',
}

/** Suggestions for what to extract from this kind of source. */
export function pullChips(noun: SourceNoun): string[] {
  const whole = WHOLE[noun]
  return whole ? ['The key points', whole] : ['The key points']
}
