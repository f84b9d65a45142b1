import { HIGHLIGHT_COLORS, type Inline, type LinkNode, MARK_BIT } from '../document'
import { openerAfter } from '../marks/markNodes'
import { isWrittenBare } from './bareAddresses'
import { renderCodeSpan } from './codeSpan'
import { type EscapeMode, escapeText } from './escapeText'
import { linkDestination, linkTitle } from './linkTarget'
import { OPEN, openKinds } from './openKinds'
import { findPairingRuns, type PairingRuns } from './pairingRuns'
import type { WriteContext } from './writeContext'

export type EmphasisStyle = 'star' | 'underscore' | 'italic-underscore' | 'bold-underscore' | 'html'

export type Spelling = { context: WriteContext; mode: EscapeMode; style: EmphasisStyle }

const EMPHASIS: Record<EmphasisStyle, { strong: string; em: string }> = {
  star: { strong: '**', em: '*' },
  underscore: { strong: '__', em: '_' },
  'italic-underscore': { strong: '**', em: '_' },
  'bold-underscore': { strong: '__', em: '*' },
  html: { strong: '<strong>', em: '<em>' },
}
const COLOR_WORDS = HIGHLIGHT_COLORS.map((color) => `{${color}}`)
const NO_RUNS: PairingRuns = new Map()

/**
 * Writes one line as Markdown. `open` contains the kinds of markers (`OPEN` bits) that could affect
 * other lines, such as a single "*".
 */
export function spellLine(
  nodes: readonly Inline[],
  spelling: Spelling,
): { text: string; open: number } {
  const { context, mode, style } = spelling
  const writing: Writing = { context, mode, style, open: 0, markBits: 0 }
  const text = protectEdges(renderNodes(nodes, writing, { isLine: true }))
  return { text, open: writing.open }
}

/** Markdown drops white space at the edges of a line, so it is written as character references. */
export function protectEdges(text: string): string {
  let start = 0
  let end = text.length
  while (start < end && isSpaceOrTab(text, start)) start++
  while (end > start && isSpaceOrTab(text, end - 1)) end--
  if (start === 0 && end === text.length) return text
  return asReferences(text.slice(0, start)) + text.slice(start, end) + asReferences(text.slice(end))
}

function isSpaceOrTab(text: string, at: number): boolean {
  const code = text.charCodeAt(at)
  return code === 32 || code === 9
}

function asReferences(space: string): string {
  return space.replaceAll(' ', '&#32;').replaceAll('\t', '&#9;')
}

type Writing = Spelling & { open: number; markBits: number }
type Options = { isLine?: boolean; pairing?: PairingRuns }

function renderNodes(nodes: readonly Inline[], writing: Writing, options: Options): string {
  const { context, markBits } = writing
  const isUnchecked = context.marksAsWords || context.trusted
  const pairing =
    options.pairing ?? (isUnchecked ? null : findPairingRuns(nodes, { ...context, markBits }))
  let written = ''
  nodes.forEach((node, index) => {
    const previous = nodes[index - 1]
    if (node.type === 'text') {
      const next = nodes[index + 1]
      let text = escapeText(node.text, context, writing.mode, pairing?.get(node))
      if (context.keepMarksApart) text = apartFromMarks(text, previous, next)
      if (!context.trusted) {
        const atStart = options.isLine === true && index === 0
        const atEnd = options.isLine === true && next === undefined
        writing.open |= openKinds(text, { atStart, atEnd })
      }
      const isImageLike = next?.type === 'link' && text.endsWith('!') && !isBare(next, context)
      written += isImageLike ? `${text.slice(0, -1)}\\!` : text
    } else if (node.type === 'underline' || node.type === 'highlight') {
      const inside = { ...writing, markBits: markBits | MARK_BIT[node.type] }
      const inner = renderNodes(node.children, inside, { pairing: pairing ?? NO_RUNS })
      writing.open |= inside.open
      const closer = node.type === 'underline' ? '++' : '=='
      const opener = node.type === 'underline' ? '++' : openerAfter(previous, node.color)
      written = context.keepMarksApart
        ? withMarkApart(written, inner, { opener, closer, previous })
        : written + opener + inner + closer
    } else {
      written += renderNode(node, writing)
    }
  })
  return written
}

type PlainNode = Exclude<Inline, { type: 'text' | 'underline' | 'highlight' }>

function renderNode(node: PlainNode, writing: Writing): string {
  const { context, style } = writing
  switch (node.type) {
    case 'strong':
    case 'em':
    case 'del': {
      const opener = emphasisOpener(node.type, style)
      const closer = style === 'html' ? opener.replace('<', '</') : opener
      return `${opener}${renderNodes(node.children, writing, {})}${closer}`
    }
    case 'break':
      return context.table ? '<br>' : ' '
    case 'code':
      if (node.text.includes('`') || node.text.endsWith('\\')) writing.open |= OPEN.code
      return renderCodeSpan(node.text, context)
    case 'image': {
      writing.open |= openKinds(node.alt, { atStart: false, atEnd: false })
      const escaped = writing.mode === 'all' ? /[\\[\]`*_~<]/g : /[\\[\]]/g
      const escapedAlt = node.alt.replace(escaped, '\\$&')
      const alt = context.table ? escapedAlt.replaceAll('|', '\\|') : escapedAlt
      return `![${alt}](${linkDestination(node.src)}${linkTitle(node.title)})`
    }
    case 'link': {
      const [label] = node.children
      if (label?.type === 'text' && isBare(node, context)) return label.text
      const inside = { ...writing, context: { ...context, inLink: true } }
      const inner = renderNodes(node.children, inside, {})
      writing.open |= inside.open
      return `[${inner}](${linkDestination(node.href)}${linkTitle(node.title)})`
    }
  }
}

function emphasisOpener(type: 'strong' | 'em' | 'del', style: EmphasisStyle): string {
  if (type !== 'del') return EMPHASIS[style][type]
  return style === 'html' ? '<del>' : '~~'
}

function isBare(link: LinkNode, { plainLinks }: WriteContext): boolean {
  return !plainLinks && isWrittenBare(link)
}

/** Escapes characters at the edges of `text` that would join a "++" or "==" next to it. */
function apartFromMarks(text: string, previous?: Inline, next?: Inline): string {
  let escaped = text
  const before = markerCharacterOf(previous)
  const joinsBefore =
    (before && text.startsWith(before)) || (before === '=' && startsWithColor(text))
  if (joinsBefore) escaped = `\\${escaped}`
  const after = markerCharacterOf(next)
  return after ? withEndEscaped(escaped, after) : escaped
}

function markerCharacterOf(node: Inline | undefined): string {
  if (node?.type === 'underline') return '+'
  return node?.type === 'highlight' ? '=' : ''
}

type Markers = { opener: string; closer: string; previous: Inline | undefined }

function withMarkApart(
  written: string,
  inner: string,
  { opener, closer, previous }: Markers,
): string {
  const character = opener.charAt(0)
  // After a highlight, `written` ends in the closing marker, which mustn't be escaped.
  const before = previous?.type === 'highlight' ? written : withEndEscaped(written, character)
  const joinsOpener =
    opener.length === 2 &&
    (inner.startsWith(character) || (character === '=' && startsWithColor(inner)))
  return before + opener + withEndEscaped(joinsOpener ? `\\${inner}` : inner, character) + closer
}

function startsWithColor(text: string): boolean {
  return COLOR_WORDS.some((word) => text.startsWith(word))
}

function withEndEscaped(text: string, character: string): string {
  if (!text.endsWith(character)) return text
  const backslashes = /\\*$/.exec(text.slice(0, -1))?.[0].length ?? 0
  return backslashes % 2 === 1 ? text : `${text.slice(0, -1)}\\${character}`
}
