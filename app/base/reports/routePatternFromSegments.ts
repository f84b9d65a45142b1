/**
 * The name of a screen in reports, such as "/note/[id]". Never contains an id. Leaves out route groups such as
 * "(tabs)".
 */
export function routePatternFromSegments(segments: readonly string[]): string {
  const named = segments.filter((segment) => segment !== '' && !/^\(.*\)$/.test(segment))
  return `/${named.join('/')}`
}
