/*
 * Turns a list and its nested lists into Markdown lines, and can record where the text of each
 * item begins. Items and sublists are written by two functions that call each other: one writes an
 * item's line and hands its sublists over, the other picks their markers and indents the lines
 * that come back. Line positions are absolute from the start, because each level passes down a
 * base, while columns are corrected on the way back up, one indent per level.
 */
import type { ListBlock, ListItem, ParagraphBlock } from '../document'
import { writeLine } from '../lines/lineWriter'
import type { WriteContext } from '../lines/writeContext'
import { itemNumber } from '../listNumbers'
import { needsBlankLineBetween } from '../separators'
import { escapeBlockStart, escapeTaskBox, startsHtmlBlock } from './lineStartEscapes'
import type { TextSpot } from './serializedBlocks'

export type ListMarker = '-' | '*' | '+' | '.' | ')'

/** `base` is the index of the list's first line. */
type ListSpots = { spots: TextSpot[]; block: number; path: number[]; base: number }

type ListWriting = {
  marker: ListMarker
  spots?: ListSpots
  context?: WriteContext
}

const BULLETS: readonly ListMarker[] = ['-', '*', '+']
const NUMBER_ENDS: readonly ListMarker[] = ['.', ')']
const THEMATIC_BREAK = /^(?:(?:-[ \t]*){3,}|(?:\*[ \t]*){3,})$/
const DELIMITERS = /^[ \t]*[:|-][:|\- \t]*$/

/** Two consecutive lists need different markers, or they would become one. */
export function pickMarker(ordered: boolean, avoid: readonly (string | undefined)[]): ListMarker {
  // If every marker is to be avoided, the first one is used again.
  const markers = ordered ? NUMBER_ENDS : BULLETS
  return markers.find((marker) => !avoid.includes(marker)) ?? (ordered ? '.' : '-')
}

export function listLines(list: ListBlock, { marker, spots, context = {} }: ListWriting): string[] {
  const lines: string[] = []
  list.items.forEach((item, index) => {
    const prefix = `${itemNumber(list, index) ?? ''}${marker} `
    const text = itemText(item, prefix, context)
    const box = item.checked === null ? '' : `[${item.checked ? 'x' : ' '}] `
    const itemSpots = spots && {
      block: spots.block,
      path: [...spots.path, index],
      base: spots.base + lines.length,
      spots: spots.spots,
    }
    // For "- [x] milk" the text begins at column 6: two characters of prefix and four of box.
    const col = prefix.length + box.length
    itemSpots?.spots.push({
      block: itemSpots.block,
      path: itemSpots.path,
      line: itemSpots.base,
      col,
    })
    lines.push(text === '' ? (prefix + box).trimEnd() : prefix + box + text)
    if (item.sublists.length === 0) return

    // Without an empty line, some nested lists would be parsed as more text of the item, or as a heading underline.
    const [first] = item.sublists
    if (first && text !== '' && needsBlankLineBetween(asParagraph(item), first)) lines.push('')
    // Keeps "- 12. May" on one line, although Markdown reads it as a nested list.
    const isOneLine = text === '' && box === '' && holdsWords(first)
    // The line with the bare marker is replaced by the first nested line. It has to go before
    // `base` is computed, so that the nested positions count from the shared line.
    if (isOneLine) lines.pop()
    const base = (spots?.base ?? 0) + lines.length
    const nested = { spots: itemSpots && { ...itemSpots, base }, context }
    // Nested lines must reach the column where the item's text begins: two spaces under "- ", four
    // under "10. ".
    const indent = ' '.repeat(prefix.length)
    sublistLines(item.sublists, indent, nested).forEach((inner, at) => {
      // Swaps the indent for the prefix, which has the same length, so the recorded columns stay
      // correct.
      lines.push(isOneLine && at === 0 ? prefix + inner.slice(indent.length) : inner)
    })
  })
  return lines
}

function sublistLines(
  sublists: readonly ListBlock[],
  indent: string,
  { spots, context }: Omit<ListWriting, 'marker'>,
): string[] {
  const lines: string[] = []
  let previous: { ordered: boolean; marker: ListMarker } | undefined
  sublists.forEach((sublist, index) => {
    // An ordered list next to a bullet list can't merge with it, so only a neighbour of the same
    // kind restricts the marker.
    const avoided = previous?.ordered === sublist.ordered ? [previous.marker] : []
    const marker = pickMarker(sublist.ordered, avoided)
    previous = { ordered: sublist.ordered, marker }
    const innerSpots: TextSpot[] = []
    const inner = listLines(sublist, {
      marker,
      spots: spots && {
        block: spots.block,
        path: [...spots.path, index],
        base: spots.base + lines.length,
        spots: innerSpots,
      },
      context,
    })
    // Empty lines stay empty instead of becoming trailing spaces.
    for (const line of inner) lines.push(line && indent + line)
    // Collected separately so that this level's indent is added once to each nested spot, and not
    // to spots recorded earlier.
    for (const spot of innerSpots) spots?.spots.push({ ...spot, col: spot.col + indent.length })
  })
  return lines
}

/**
 * Whether the list's first item has text. If not, the list can't begin on its parent item's line,
 * because a line such as "- - -" would be a horizontal rule.
 */
function holdsWords(list: ListBlock | undefined): boolean {
  const [item] = list?.items ?? []
  return item !== undefined && item.children.length > 0
}

function asParagraph({ children }: ListItem): ParagraphBlock {
  return { type: 'paragraph', children }
}

function itemText(item: ListItem, prefix: string, context: WriteContext): string {
  // An item must stay on one line, since positions are derived from the number of lines written.
  const text = writeLine(item.children, context).text.replaceAll('\n', ' ')
  // The text comes after the box here, so just an HTML start or a second box is escaped.
  if (item.checked !== null) {
    return escapeTaskBox(startsHtmlBlock(text, true) ? `\\${text}` : text)
  }
  const boxed = escapeTaskBox(escapeBlockStart(text, { isFirst: true }))
  const escaped = DELIMITERS.test(boxed) ? boxed.replace('|', '\\|') : boxed
  // Text that is harmless alone can form a horizontal rule with its marker: "--" after "- " gives
  // "- --", so it becomes "- \--".
  const isBullet = /^[-*] $/.test(prefix) && /^[-*]/.test(escaped)
  return isBullet && THEMATIC_BREAK.test((prefix + escaped).trim()) ? `\\${escaped}` : escaped
}
