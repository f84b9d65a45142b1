/**
 * The name of a screen in reports: "/note/[id]". It tells which kind of page was open, never which
 * note. Route groups such as "(tabs)" only arrange the files.
 */
export function routePatternFromSegments(segments: readonly string[]): string {
  const named = segments.filter((segment) => segment !== '' && !/^\(.*\)$/.test(segment))
  return `/${named.join('/')}`
}
