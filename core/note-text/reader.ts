import { BoundedMemo } from '../values/boundedMemo'
import { type Block, mdEqual, type NoteDocument, type ParseWarning } from './document'
import type { BlockToken } from './lexing/blockTokens'
import type { InlineToken } from './lexing/inlineTokens'
import { inlineTokensMemo, lexBlocks, lexInline } from './lexing/lexer'
import { clearSerializerMemory } from './lines/writerMemory'
import { assembleBlocks, type Reading } from './reading/assembleBlocks'
import type { InlineReadOptions } from './reading/inlineReader'
import { serializeBlocks, serializeBlocksExactly, serializeBlocksTrusted } from './writer'
import type { SerializedBlocks } from './writing/serializedBlocks'

type NoteReading = {
  doc: NoteDocument
  warnings: ParseWarning[]
  /** The source line on which each block begins, counted from 1. */
  lines: number[]
}

type NoteAnalysis = NoteReading & { serialized: SerializedBlocks }

type NoteText = string | null | undefined

const readings = new BoundedMemo<NoteAnalysis>(1_600_000, ({ serialized }) =>
  serialized.lines.reduce((size, line) => size + 3 * (line.length + 1), 0),
)

/** The result is cached and shared, so it must not be modified. */
export function analysisOf(text: NoteText): NoteAnalysis {
  const key = text ?? ''
  return readings.remember(key, () => analyze(key.replace(/\r\n?/g, '\n')))
}

/** Returns a copy, which may be modified. */
export function parseMarkdown(text: NoteText): NoteDocument {
  return copyOf(analysisOf(text).doc)
}

/** Reads HTML tags as words, as the editor shows them. `parseMarkdown` keeps text with tags as raw blocks. */
export function parseTagsAsText(text: string, options: InlineReadOptions = {}): Block[] {
  const tokens = lexMarkdownSourceReadOnly(text)
  return tokens
    ? assembleBlocks(tokens, { ...options, tagsAsText: true }).blocks
    : parseMarkdown(text).blocks
}

export function parseMarkdownDetailed(text: NoteText): NoteReading {
  const { doc, warnings, lines } = analysisOf(text)
  return copyOf({ doc, warnings, lines })
}

export function analyzeMarkdown(text: NoteText): NoteAnalysis {
  return copyOf(analysisOf(text))
}

export function canonicalMarkdown(text: NoteText): string {
  return analysisOf(text).serialized.lines.join('\n')
}

/** Null unless the tokens cover the text exactly. */
export function lexMarkdownSourceReadOnly(text: string): BlockToken[] | null {
  return coveringTokens(text, lexBlocks)
}

/** Null unless the tokens cover the text exactly. */
export function lexMarkdownInlineSourceReadOnly(text: string): InlineToken[] | null {
  return coveringTokens(text, lexInline)
}

export function parserMemory(): { entries: number; chars: number; limit: number } {
  const [parsed, lexed] = [readings.size, inlineTokensMemo.size]
  return {
    entries: parsed.entries + lexed.entries,
    chars: parsed.chars + lexed.chars,
    limit: readings.maxChars + inlineTokensMemo.maxChars,
  }
}

export function clearCodecMemory(): void {
  readings.clear()
  inlineTokensMemo.clear()
  clearSerializerMemory()
}

function analyze(source: string): NoteAnalysis {
  if (source === '')
    return analysis({ blocks: [], warnings: [], lines: [] }, { lines: [], ranges: [] })
  const reading = read(source)
  if (!reading) return keptRaw(source)
  const trusted = serializeBlocksTrusted(reading.blocks, source)
  if (trusted) return analysis(reading, trusted)
  const serialized = serializeBlocksExactly(reading.blocks)
  if (!serialized) return keptRaw(source)
  const canonical = serialized.lines.join('\n')
  const isStable = canonical === source || mdEqual(read(canonical)?.blocks, reading.blocks)
  return isStable ? analysis(reading, serialized) : keptRaw(source)
}

function analysis(
  { blocks, warnings, lines }: Reading,
  serialized: SerializedBlocks,
): NoteAnalysis {
  return { doc: { blocks }, warnings, lines, serialized }
}

/** A note that can't be parsed, or wouldn't be the same after writing and parsing, is kept as raw text. */
function keptRaw(source: string): NoteAnalysis {
  const blocks: Block[] = [{ type: 'raw', reason: 'other', source }]
  return analysis({ blocks, warnings: [], lines: [1] }, serializeBlocks(blocks))
}

function read(source: string): Reading | null {
  let tokens: BlockToken[]
  try {
    tokens = lexBlocks(source)
  } catch {
    return null
  }
  return coversSource(tokens, source) ? assembleBlocks(tokens) : null
}

function coversSource(tokens: readonly BlockToken[], source: string): boolean {
  let position = 0
  for (const { raw } of tokens) {
    if (!source.startsWith(raw, position)) return keepsText(tokens, source)
    position += raw.length
  }
  return position === source.length || keepsText(tokens, source)
}

/** Compares without the white space at line ends, because the lexer may drop it. */
function keepsText(tokens: readonly BlockToken[], source: string): boolean {
  const kept = tokens.map((token) => token.raw).join('')
  return withoutLineEnds(kept) === withoutLineEnds(source)
}

function withoutLineEnds(text: string): string {
  return text.replace(/(?<![ \t])[ \t]+$/gm, '').replace(/(?<!\n)\n+$/, '')
}

function coveringTokens<Token extends { raw: string }>(
  text: string,
  lex: (text: string) => Token[],
): Token[] | null {
  try {
    const tokens = lex(text)
    return tokens.map((token) => token.raw).join('') === text ? tokens : null
  } catch {
    return null
  }
}

function copyOf<Tree>(tree: Tree): Tree {
  return JSON.parse(JSON.stringify(tree))
}
