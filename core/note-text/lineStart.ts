export type LineStart = {
  /** The quote markers with their spaces. */
  quote: string
  indent: string
  item: ItemStart | null
  heading: string
  /** The length of the indentation and all markers together. */
  length: number
}

/** `marker` is "-", "*", "+" or a number with its full stop or bracket. */
type ItemStart = { marker: string; space: string; box: string }

const LINE_START =
  /^((?:[ \t]{0,3}>[ \t]?)*)([ \t]*)(?:([-+*]|\d{1,9}[.)])([ \t]+)(\[[ xX]\](?: |$))?|(#{1,6}[ \t]+))?/

export function lineStartOf(line: string): LineStart {
  const [all = '', quote = '', indent = '', marker, space = '', box = '', heading = ''] =
    LINE_START.exec(line) ?? []
  return {
    quote,
    indent,
    item: marker ? { marker, space, box } : null,
    heading,
    length: all.length,
  }
}

export function nextItemStart({ quote, indent, item }: LineStart): string {
  if (!item) return quote
  const number = Number.parseInt(item.marker, 10)
  const marker = Number.isNaN(number) ? item.marker : `${number + 1}${item.marker.slice(-1)}`
  return `${quote}${indent}${marker}${item.space.slice(0, 1)}${item.box && '[ ] '}`
}

/** The indentation of a list inside this item. */
export function indentInside({ indent, item }: LineStart): number {
  return indent.length + (item ? item.marker.length + item.space.length : 0)
}
