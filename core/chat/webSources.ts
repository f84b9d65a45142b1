import type { ChatWebSource } from '../wire/chatStream'

/** The pages used for an answer, without duplicates. */
export function visibleWebSources(sources: readonly ChatWebSource[]): ChatWebSource[] {
  return sources.filter(
    ({ url }, index) => sources.findIndex((source) => source.url === url) === index,
  )
}

export function webSourceLabel({ title, url }: ChatWebSource): string {
  return title.trim() || webSourceHostname(url)
}

function webSourceHostname(url: string): string {
  return (URL.canParse(url) && new URL(url).hostname) || url
}
