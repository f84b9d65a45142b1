const SEARCH_PAGE = 'https://duckduckgo.com/'

export function webSearchUrl(terms: string): string {
  return `${SEARCH_PAGE}?${new URLSearchParams({ q: terms })}`
}
