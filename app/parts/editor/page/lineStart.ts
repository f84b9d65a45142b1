/** What stands before the words of a line and gives them their look. */
export type LineStart = {
  /** The signs of quotes around the line, with their spaces. */
  quote: string
  indent: string
  item: ItemStart | null
  heading: string
  /** All of it. */
  length: number
}

/** `sign` is "-", "*", "+" or a number with its point or bracket. */
type ItemStart = { sign: string; space: string; box: string }

const LINE_START =
  /^((?:[ \t]{0,3}>[ \t]?)*)([ \t]*)(?:([-+*]|\d{1,9}[.)])([ \t]+)(\[[ xX]\](?: |$))?|(#{1,6}[ \t]+))?/

export function lineStartOf(line: string): LineStart {
  const [all = '', quote = '', indent = '', sign, space = '', box = '', heading = ''] =
    LINE_START.exec(line) ?? []
  return { quote, indent, item: sign ? { sign, space, box } : null, heading, length: all.length }
}

/** The start of the item after this one; a box comes back empty. */
export function nextItemStart({ quote, indent, item }: LineStart): string {
  if (!item) return quote
  const number = Number.parseInt(item.sign, 10)
  const sign = Number.isNaN(number) ? item.sign : `${number + 1}${item.sign.slice(-1)}`
  return `${quote}${indent}${sign}${item.space.slice(0, 1)}${item.box && '[ ] '}`
}

/** How far an item's own list is indented. */
export function indentInside({ indent, item }: LineStart): number {
  return indent.length + (item ? item.sign.length + 1 : 0)
}
