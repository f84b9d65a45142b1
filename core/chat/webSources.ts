import type { ChatWebSource } from '../wire/chatStream'

/** The pages used for an answer, without duplicates. */
export function visibleWebSources(sources: readonly ChatWebSource[]): ChatWebSource[] {
  return [...new Map(sources.toReversed().map((source) => [source.url, source])).values()].reverse()
}

export function webSourceLabel({ title, url }: ChatWebSource): string {
  return title.trim() || webSourceHostname(url)
}

function webSourceHostname(url: string): string {
  return (URL.canParse(url) && new URL(url).hostname) || url
}
