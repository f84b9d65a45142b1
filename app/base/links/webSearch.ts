const SEARCH_PAGE = 'https://duckduckgo.com/'

/** The address of a web search. */
export function webSearchUrl(terms: string): string {
  return `${SEARCH_PAGE}?${new URLSearchParams({ q: terms })}`
}
