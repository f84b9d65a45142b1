export type Groups = Readonly<Record<string, string | undefined>>

// A gap never reaches the next line, which says something of its own. It is short, so that no
// text makes a pattern try one gap in many ways.
const GAP = '(?:[^\\S\\n\\r]{1,3})'

// "5 May-7 June" goes on; "5/7", "3.5", "monday.com" and "Sun-dried" are other things.
const GOES_ON = 'mon|tue|wed|thu|fri|sat|sun|noon|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec'
const END = `(?![a-z\\d]|(?<=\\d)[:/.,–-]\\d|\\.[a-z]|-(?!${GOES_ON})[a-z])`

/** Matches right at its `lastIndex`. A space in `pattern` stands for any gap within a line. */
export function wordPattern(pattern: string): RegExp {
  return new RegExp(`(?:${pattern})${END}`.replaceAll(' ', GAP), 'iy')
}
