import { UNSPACED_SCRIPTS } from '../../values/unspacedScripts'

const INVISIBLE = /[*_~`\u00ad\u200b-\u200d\u2060\ufeff]/
const INLINE_TAG =
  /^<\/?(?:a|b|i|u|s|em|strong|code|span|mark|del|ins|sub|sup|mention)(?:\s[^<>]*)?>$/i

// Leaves out scripts without spaces, where a phrase always touches other words.
const WORD_CHARACTER = new RegExp(`^(?![${UNSPACED_SCRIPTS}])[\\p{L}\\p{N}]`, 'u')

// How far to look for the other end of a tag. Without a limit, a text full of brackets would be searched again for each
// of them.
const MAX_TAG_LENGTH = 500

/** Whether a phrase is directly attached to a word, ignoring markup between them. */
export function touchesWordAt(text: string, start: number, end: number): boolean {
  return (
    WORD_CHARACTER.test(visibleCharacterBefore(text, start)) ||
    WORD_CHARACTER.test(visibleCharacterAfter(text, end))
  )
}

function visibleCharacterBefore(text: string, position: number): string {
  let at = position
  while (at > 0) {
    const character = Array.from(text.slice(Math.max(0, at - 2), at)).at(-1) ?? ''
    const near = character === '>' ? text.slice(Math.max(0, at - MAX_TAG_LENGTH), at) : ''
    const tag = near.slice(near.lastIndexOf('<'))
    if (INLINE_TAG.test(tag)) at -= tag.length
    else if (INVISIBLE.test(character)) at -= 1
    else return character
  }
  return ''
}

function visibleCharacterAfter(text: string, position: number): string {
  let at = position
  while (at < text.length) {
    const character = String.fromCodePoint(text.codePointAt(at) ?? 0)
    const near = character === '<' ? text.slice(at, at + MAX_TAG_LENGTH) : ''
    const tag = near.slice(0, near.indexOf('>') + 1)
    if (INLINE_TAG.test(tag)) at += tag.length
    else if (INVISIBLE.test(character)) at += 1
    else return character
  }
  return ''
}
