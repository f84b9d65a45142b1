import type { Inline } from '../document'
import { mayContainMarks } from '../marks/markSpans'

const SPECIAL = /[\\`*_~[\]<|&\n\r]/
const WEB_ADDRESS = /:\/\/|www\./i
const EMAIL = /[\w.+-]@[a-z\d_-]+\.[a-z\d]/i
const SIMPLE_TARGET = /^[a-z\d:/.?=%#+,;-]+$/i
const WORD_CHARACTER = /^[\p{L}\p{N}]$/u

export function hasMarkdownCharacters(text: string): boolean {
  return SPECIAL.test(text)
}

/**
 * True only if the text contains no Markdown formatting, web address or email address. Doesn't
 * check for the markers "++" and "==".
 */
export function isPlainText(text: string): boolean {
  return !SPECIAL.test(text) && !WEB_ADDRESS.test(text) && !(text.includes('@') && EMAIL.test(text))
}

/**
 * Whether all formatting is simple and set apart by spaces or punctuation, so that it always parses correctly. False if
 * there is no formatting.
 */
export function isPlainMarked(nodes: readonly Inline[]): boolean {
  let hasFormatting = false
  for (const [index, node] of nodes.entries()) {
    if (node.type === 'text') {
      if (!isPlainWords(node.text)) return false
      continue
    }
    hasFormatting = true
    if (!isSimple(node)) return false
    if (!leavesRoom(nodes[index - 1], /[\s(]$/) || !leavesRoom(nodes[index + 1], /^[\s.,;:!?)]/)) {
      return false
    }
  }
  return hasFormatting
}

function isPlainWords(text: string): boolean {
  return isPlainText(text) && !mayContainMarks(text) && !/[@$]/.test(text)
}

function isSimple(node: Inline): boolean {
  if (node.type === 'code') return /^[^\s`\\](?:[^`\\\n]*[^\s`\\])?$/.test(node.text)
  if (!('children' in node)) return false
  if (node.type === 'link' && (node.title || !SIMPLE_TARGET.test(node.href))) return false
  const [only] = node.children
  return (
    node.children.length === 1 &&
    only?.type === 'text' &&
    isPlainWords(only.text) &&
    WORD_CHARACTER.test(only.text.charAt(0)) &&
    WORD_CHARACTER.test(only.text.charAt(only.text.length - 1))
  )
}

function leavesRoom(neighbour: Inline | undefined, edge: RegExp): boolean {
  return !neighbour || (neighbour.type === 'text' && edge.test(neighbour.text))
}
