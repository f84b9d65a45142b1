import type * as Y from 'yjs'
import type { Inline } from '../note-text/document'
import {
  type Format,
  hasFormat,
  type Letter,
  lettersOf,
  markerEdits,
  withMarkersFor,
} from '../note-text/letters'
import type { TextEdit } from '../text-merge/textEdits'
import { itemText } from './itemText'

/** Longer passages aren't repaired, because reading them would take too long. */
const MAX_LENGTH = 5_000

/**
 * What the writer of an update did with a character: deleted it, saw it and kept it, or wrote it ("new"). "unseen" are
 * those that others wrote in the meantime, and "gone" those that were deleted earlier, whose text isn't known.
 */
export type CharKind = 'deleted' | 'kept' | 'new' | 'unseen' | 'gone'

/** Null for characters that the writer of the update has deleted too, or that nobody else has ever seen. */
export type KindOf = (item: Y.Item) => CharKind | null

/** `length` is that of text that is gone, which counts as a single character here. */
type Char = { kind: CharKind; text: string; at: number; length?: number }

/**
 * Markers such as "**" are characters of the text. If two people format or change the same words, the merged text can
 * contain markers twice, without words or without a partner. Returns the edits that give each character the formatting
 * that it has in the two people's own texts.
 *
 * Call this before the transaction of the update ends, because deleted characters are only readable until then.
 */
export function repairFormatting(body: Y.Text, kindOf: KindOf): TextEdit[] {
  return [...passagesOf(body, kindOf)].flatMap(editsOfPassage)
}

/** The lines that both people have changed. Each passage begins and ends at line breaks that both have kept. */
function* passagesOf(body: Y.Text, kindOf: KindOf): Generator<Char[]> {
  let pieces: Char[] = []
  let at = 0
  for (let item = body._start; item; item = item.right) {
    const kind = kindOf(item)
    if (kind === null) continue
    const text = itemText(item)
    const firstBreak = kind === 'kept' ? text.indexOf('\n') : -1
    if (firstBreak === -1) pieces.push({ kind, text, at, length: item.length })
    else {
      pieces.push({ kind, text: text.slice(0, firstBreak), at })
      if (isChangedByBoth(pieces)) yield charactersOf(pieces)
      const start = text.lastIndexOf('\n') + 1
      pieces = [{ kind, text: text.slice(start), at: at + start }]
    }
    if (!item.deleted) at += item.length
  }
  if (isChangedByBoth(pieces)) yield charactersOf(pieces)
}

function isChangedByBoth(pieces: readonly Char[]): boolean {
  const has = (...kinds: CharKind[]) => pieces.some(({ kind }) => kinds.includes(kind))
  const length = pieces.reduce((sum, { text }) => sum + text.length, 0)
  return length <= MAX_LENGTH && has('deleted', 'new') && has('unseen', 'gone')
}

function charactersOf(pieces: readonly Char[]): Char[] {
  return pieces.flatMap(({ kind, text, at, length }): Char[] => {
    // A single deleted character is most often the space between two words.
    if (kind === 'gone') return [{ kind, text: length === 1 ? ' ' : 'x', at, length }]
    const step = kind === 'deleted' ? 0 : 1
    return text.split('').map((character, index) => ({
      kind,
      text: character,
      at: at + index * step,
    }))
  })
}

type Look = Pick<Letter, 'node' | 'formats'> & {
  /** The other characters of a picture or an escaped character, such as the star in "\\*". */
  rest: readonly Char[]
}

/** How one version of the text shows its characters. Hidden markers are missing. */
type Version = ReadonlyMap<Char, Look>

function versionOf(characters: readonly Char[], kinds: readonly CharKind[]): Version {
  const version = new Map<Char, Look>()
  for (const line of linesOf(characters.filter(({ kind }) => kinds.includes(kind)))) {
    for (const { from, to, node, formats } of lettersOf(textOf(line))) {
      const [first, ...rest] = line.slice(from, to)
      if (first) version.set(first, { node, formats, rest })
      for (const other of rest) version.set(other, { node: plain(other), formats, rest: [] })
    }
  }
  return version
}

const textOf = (characters: readonly Char[]) => characters.map(({ text }) => text).join('')
const plain = ({ text }: Char): Inline => ({ type: 'text', text })

function linesOf(characters: readonly Char[]): Char[][] {
  const lines: Char[][] = [[]]
  for (const character of characters) {
    if (character.text === '\n') lines.push([])
    else lines.at(-1)?.push(character)
  }
  return lines
}

const MARKERS = ['**', '*', '~~', '++', '==', '`']

/**
 * The text of the update's writer, including what others have deleted since. That text isn't known, so the first version has
 * letters instead. The others have a marker wherever the deleted text was as long as one. They show which of the writer's new
 * markers need a partner that is gone.
 */
function ownWithGone(characters: readonly Char[]): Version[] {
  const written = textOf(characters.filter(({ kind }) => kind === 'new'))
  return ['', ...MARKERS.filter((marker) => written.includes(marker))].flatMap((marker) => {
    const filled = characters.flatMap((character) =>
      character.kind === 'gone' && character.length === marker.length
        ? marker.split('').map((text) => ({ ...character, text }))
        : character,
    )
    const own = versionOf(filled, ['kept', 'new', 'gone'])
    const before = versionOf(filled, ['deleted', 'kept', 'gone'])
    // Markers come in pairs. A visible one is a "*" that somebody has typed, or a wrong guess.
    const isUnpaired = (character: Char) =>
      character.kind !== 'kept' &&
      marker.includes(character.text) &&
      (own.has(character) || before.has(character))
    return filled.some(isUnpaired) ? [] : own
  })
}

function editsOfPassage(characters: readonly Char[]): TextEdit[] {
  const versions: Versions = {
    before: versionOf(characters, ['deleted', 'kept']),
    others: versionOf(characters, ['deleted', 'kept', 'unseen']),
    own: versionOf(characters, ['kept', 'new']),
    ownWithGone: ownWithGone(characters),
  }
  return linesOf(characters.filter(({ kind }) => kind !== 'deleted' && kind !== 'gone')).flatMap(
    (line) => {
      const text = textOf(line)
      const letters = lettersIn(line, versions)
      const repaired = withMarkersFor(text, letters, { from: 0, to: text.length })
      if (repaired === text) return []
      const start = line[0]?.at ?? 0
      return markerEdits(text, letters, repaired).map(({ from, to, insert }) => ({
        from: start + from,
        to: start + to,
        insert,
      }))
    },
  )
}

type Versions = {
  before: Version
  others: Version
  /** The text of the update's writer, without what others have deleted. */
  own: Version
  /** The same with guesses for what was deleted. */
  ownWithGone: readonly Version[]
}

/** The visible characters of a merged line with the formatting that both people want. */
function lettersIn(line: readonly Char[], versions: Versions): Letter[] {
  const { own, others, ownWithGone } = versions
  const isShown = (character: Char) =>
    (character.kind === 'new' || others.has(character)) &&
    (character.kind === 'unseen' ||
      [own, ...ownWithGone].every((version) => version.has(character)))
  const letters: Letter[] = []
  for (let at = 0; at < line.length; at++) {
    const character = line[at]
    if (!character || !isShown(character)) continue
    const look = (character.kind === 'unseen' ? others : own).get(character)
    const rest = look?.rest ?? []
    const isWhole = rest.every((other, index) => line[at + 1 + index] === other)
    const to = at + 1 + (isWhole ? rest.length : 0)
    const node = isWhole && look ? look.node : plain(character)
    letters.push({ from: at, to, node, formats: formatsOf(line, at, versions) })
    at = to - 1
  }
  return letters
}

function formatsOf(line: readonly Char[], at: number, versions: Versions): Format[] {
  const character = line[at]
  if (!character) return []
  if (character.kind === 'kept') return formatsOfKept(character, versions)
  const version = character.kind === 'new' ? versions.own : versions.others
  const formats = version.get(character)?.formats ?? []
  const isLetter = (other: Char) =>
    other.kind === 'kept' && versions.own.has(other) && versions.others.has(other)
  const [before, after] = [line.slice(0, at).findLast(isLetter), line.slice(at).find(isLetter)]
  if (!before || !after) return withoutRivals(formats)
  // If somebody else formats the words around this text, or removes their formatting, the text follows.
  const around = [before, after].map((letter) => ({
    was: version.get(letter)?.formats ?? [],
    is: formatsOfKept(letter, versions),
  }))
  const isAdded = (format: Format) =>
    around.every(({ was, is }) => hasFormat(is, format) && !hasFormat(was, format))
  const isRemoved = (format: Format) =>
    around.every(({ was, is }) => hasFormat(was, format) && !hasFormat(is, format))
  const added = around.flatMap(({ is }) => is).filter(isAdded)
  return withoutRivals([...formats.filter((format) => !isRemoved(format)), ...added])
}

/** A format that one person has added or removed stays added or removed. */
function formatsOfKept(character: Char, { before, own, others }: Versions): Format[] {
  const [was = [], mine = [], theirs = []] = [before, own, others].map(
    (version) => version.get(character)?.formats,
  )
  const isWanted = (format: Format) =>
    (hasFormat(mine, format) && hasFormat(theirs, format)) || !hasFormat(was, format)
  return withoutRivals([...theirs, ...mine].filter(isWanted))
}

/** Text can't have two colours or links, and code can't have any other formatting. */
function withoutRivals(formats: readonly Format[]): Format[] {
  const code = formats.find(({ type }) => type === 'code')
  if (code) return [code]
  return formats.filter(
    ({ type }, index) => formats.findIndex((other) => other.type === type) === index,
  )
}
