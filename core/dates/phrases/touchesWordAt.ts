const UNSEEN = /[*_~`\u00ad\u200b-\u200d\u2060\ufeff]/
const INLINE_TAG =
  /^<\/?(?:a|b|i|u|s|em|strong|code|span|mark|del|ins|sub|sup|mention)(?:\s[^<>]*)?>$/i

// Scripts that write no spaces between words touch other words all the time.
const WORD_CHARACTER =
  /^(?!\p{Script=Han}|\p{Script=Hiragana}|\p{Script=Katakana}|\p{Script=Thai}|\p{Script=Lao}|\p{Script=Khmer}|\p{Script=Myanmar})[\p{L}\p{N}]/u

/** Whether a phrase is glued to a word as people see it, without the markup between them. */
export function touchesWordAt(text: string, start: number, end: number): boolean {
  return WORD_CHARACTER.test(seenBefore(text, start)) || WORD_CHARACTER.test(seenAfter(text, end))
}

function seenBefore(text: string, position: number): string {
  let at = position
  while (at > 0) {
    const character = [...text.slice(Math.max(0, at - 2), at)].at(-1) ?? ''
    const tagStart = character === '>' ? text.lastIndexOf('<', at) : -1
    if (tagStart >= 0 && INLINE_TAG.test(text.slice(tagStart, at))) at = tagStart
    else if (UNSEEN.test(character)) at -= 1
    else return character
  }
  return ''
}

function seenAfter(text: string, position: number): string {
  let at = position
  while (at < text.length) {
    const character = String.fromCodePoint(text.codePointAt(at) ?? 0)
    const tagEnd = character === '<' ? text.indexOf('>', at) + 1 : 0
    if (tagEnd > 0 && INLINE_TAG.test(text.slice(at, tagEnd))) at = tagEnd
    else if (UNSEEN.test(character)) at += 1
    else return character
  }
  return ''
}
