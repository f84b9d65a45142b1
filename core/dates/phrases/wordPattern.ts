export type Groups = Readonly<Record<string, string | undefined>>

// A gap never includes a line break, because phrases are within one line. It is short to avoid backtracking.
const GAP = '(?:[^\\S\\n\\r]{1,3})'

// What may directly follow a match: "5 May-7 June" continues the phrase, while "5/7", "3.5", "monday.com" and
// "Sun-dried" mean something else.
const CONTINUATIONS =
  'mon|tue|wed|thu|fri|sat|sun|noon|jan|feb|mar|apr|may|jun|jul|aug|sep|oct|nov|dec'
const END = `(?![a-z\\d]|(?<=\\d)[:/.,–-]\\d|\\.[a-z]|-(?!${CONTINUATIONS})[a-z])`

/** A pattern that matches exactly at its `lastIndex`. A space in `pattern` stands for any gap within a line. */
export function wordPattern(pattern: string): RegExp {
  return new RegExp(`(?:${pattern})${END}`.replaceAll(' ', GAP), 'iy')
}
