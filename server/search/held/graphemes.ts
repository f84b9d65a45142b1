export class HeldTextUnsupportedEnvironment extends Error {
  override name = 'HeldTextUnsupportedEnvironment'

  constructor() {
    super('Exact held-text conversion requires Unicode grapheme segmentation on the server')
  }
}

/** Splits a text into the characters that people see, which may consist of several code points. */
export function graphemesOf(text: string): string[] {
  if (typeof Intl.Segmenter === 'undefined') throw new HeldTextUnsupportedEnvironment()
  return Array.from(new Intl.Segmenter().segment(text), ({ segment }) => segment)
}

export function heldTextGraphemeBoundaries(text: string): Set<number> {
  let end = 0
  const ends = graphemesOf(text).map((grapheme) => {
    end += grapheme.length
    return end
  })
  return new Set([0, ...ends])
}
