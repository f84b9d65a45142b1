/**
 * The name of a screen in reports: "/note/[id]". It contains the type of page, but never an id. Route groups such as
 * "(tabs)" are left out.
 */
export function routePatternFromSegments(segments: readonly string[]): string {
  const named = segments.filter((segment) => segment !== '' && !/^\(.*\)$/.test(segment))
  return `/${named.join('/')}`
}
