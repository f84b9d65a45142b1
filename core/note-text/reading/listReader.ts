import type { Inline, ListBlock, ListItem, RawReason } from '../document'
import type { BlockToken, ItemToken } from '../lexing/blockTokens'
import { shownNumbers } from '../listNumbers'
import { paragraphLinesOf } from './inlineReader'

type Unsupported = { unsupported: RawReason }

const MARKER = String.raw`[ \t]*(?:[-+*]|\d{1,9}[.)])`
const EXTRA_SPACE = new RegExp(String.raw`^${MARKER}(?:[ \t]+\[[ xX]\])?[ \t]([ \t]+)\S`)
const BARE_TASK = new RegExp(String.raw`^${MARKER}[ \t]+(\[[ xX]\])[ \t]*$`)

/** Supports lists whose items have a single line of text. Nested lists can follow that line. */
export function convertList(token: BlockToken, onLoose: () => void): ListBlock | Unsupported {
  if (token.loose) onLoose()
  const items: ListItem[] = []
  for (const itemToken of token.items ?? []) {
    const item = convertItem(itemToken, onLoose)
    if ('unsupported' in item) return item
    items.push(item)
  }
  return numberedList(token, items)
}

export function numberedList<Item extends object>(token: BlockToken, items: Item[]) {
  const ordered = token.ordered ?? false
  const start = ordered && typeof token.start === 'number' ? token.start : 1
  const numbered = ordered ? withNumbers(items, token) : items
  return { type: 'list' as const, ordered, start, items: numbered }
}

function withNumbers<Item extends object>(
  items: Item[],
  { items: tokens = [] }: BlockToken,
): (Item & { number?: number })[] {
  const numbers = shownNumbers(tokens.map(({ raw }) => Number.parseInt(raw, 10)))
  const [start = 1] = numbers
  if (numbers.every((number, index) => number === start + index)) return items
  return items.map((item, index) => ({ ...item, number: numbers[index] }))
}

function convertItem(token: ItemToken, onLoose: () => void): ListItem | Unsupported {
  const sublists: ListBlock[] = []
  let children: Inline[] | undefined
  for (const inner of token.tokens) {
    if (inner.type === 'checkbox' || inner.type === 'space') continue
    if (inner.type === 'list') {
      const sublist = convertList(inner, onLoose)
      if ('unsupported' in sublist) return sublist
      sublists.push(sublist)
    } else if (isLine(inner) && !children && sublists.length === 0) {
      const line = itemLine(inner, token)
      if ('unsupported' in line) return line
      children = line
    } else {
      return { unsupported: 'multi-block-list-item' }
    }
  }
  const bareBox = token.task ? undefined : bareTaskBox(token, children)
  if (bareBox) return { checked: bareBox !== '[ ]', children: [], sublists }
  const checked = token.task ? (token.checked ?? false) : null
  return { checked, children: children ?? [], sublists }
}

function isLine({ type }: BlockToken): boolean {
  return type === 'text' || type === 'paragraph'
}

function itemLine(text: BlockToken, item: ItemToken): Inline[] | Unsupported {
  const read = paragraphLinesOf(text)
  if ('unsupported' in read) return read
  const [line = [], ...others] = read.lines
  if (others.length > 0) return { unsupported: 'multi-line-list-item' }
  const startsWithEscapedSpace = /^(?:\[[ xX]\][ \t]+)?&#(?:32|9);/.test(text.raw)
  const trimmed = startsWithEscapedSpace ? line : withoutIndent(line)
  const extraSpace = EXTRA_SPACE.exec(firstLineOf(item))?.[1]
  return extraSpace ? withStart(trimmed, (start) => extraSpace + start) : trimmed
}

/** The checkbox of an item without text, such as "- [ ]". The lexer returns it as text. */
function bareTaskBox(item: ItemToken, children: Inline[] | undefined): string | undefined {
  const [only, ...others] = children ?? []
  if (only?.type !== 'text' || !only.text.startsWith('[') || others.length > 0) return undefined
  const box = BARE_TASK.exec(firstLineOf(item))?.[1]
  return only.text.trimEnd() === box ? box : undefined
}

function firstLineOf(item: ItemToken): string {
  return item.raw.split('\n', 1)[0] ?? ''
}

export function withoutIndent(line: Inline[]): Inline[] {
  return withStart(line, (start) => start.replace(/^[ \t]+/, ''))
}

/** Changes the text at the start of a line. That text is empty if the line begins with another kind of node. */
function withStart(line: Inline[], change: (start: string) => string): Inline[] {
  const [first, ...rest] = line
  const isText = first?.type === 'text'
  const text = change(isText ? first.text : '')
  const others = isText ? rest : line
  return text === '' ? others : [{ type: 'text', text }, ...others]
}
