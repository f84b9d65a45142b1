const SEARCH_PAGE = 'https://duckduckgo.com/'

/** The page of a web search for some words. */
export function webSearchUrl(terms: string): string {
  return `${SEARCH_PAGE}?${new URLSearchParams({ q: terms })}`
}
