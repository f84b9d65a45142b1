const ANY_MARKUP = /[\\<[`*_~\uE000]/
const ESCAPED_CHARACTER = /\\([!-/:-@[-`{-~])/g
const HIDDEN_CHARACTER = /\uE000(\d+)\uE001/g
const TAGS = [
  'a|abbr|b|big|blockquote|cite|code|del|dfn|div|em|font|h[1-6]|hr|i|img|ins|kbd|li|mark',
  'ol|p|pre|q|s|samp|small|span|strike|strong|sub|sup|table|tbody|td|tfoot|th|thead|tr|tt',
  'u|ul|var',
].join('|')
/** Encyclopedia addresses often end in a pair of parentheses of their own. */
const TARGET = '\\([^()]*(?:\\([^()]*\\)[^()]*)*\\)'

/**
 * In this order, as the words of links and code spans can hold emphasis of their own. No content
 * may hold its own opening sign: searching a text full of those would freeze the phone.
 */
const MARKUP: readonly [RegExp, string][] = [
  [/<((?:https?|mailto):[^\s<>]+)>/gi, '$1'],
  [/<([^\s<>@]+@[^\s<>@.]+(?:\.[^\s<>@.]+)+)>/g, '$1'],
  [/<br\s*\/?>/gi, ' '],
  [new RegExp(`</?(?:${TAGS})(?:\\s[^<>]*)?/?>`, 'g'), ''],
  [new RegExp(`!\\[([^[\\]]*)\\]${TARGET}`, 'g'), '$1'],
  [new RegExp(`\\[([^[\\]]*)\\]${TARGET}`, 'g'), '$1'],
  [/\[([^[\]]*)\]\[[^[\]]*\]/g, '$1'],
  [/``([^`]+)``/g, '$1'],
  [/`([^`]+)`/g, '$1'],
  ...['\\*{3}', '\\*{2}', '\\*'].map((signs) => emphasis(signs, '*')),
  ...['_{3}', '_{2}', '_'].map((signs) =>
    emphasis(`(?<![\\p{L}\\p{N}_])${signs}`, '_', `${signs}(?![\\p{L}\\p{N}_])`),
  ),
  [/~~(?!\s)((?:[^~]|~(?!~))+)(?<!\s)~~/g, '$1'],
]

/** Takes inline Markdown and tags out of a text and leaves its words. */
export function removeInlineMarkup(text: string): string {
  if (!ANY_MARKUP.test(text)) return text
  const hidden = text.replace(
    ESCAPED_CHARACTER,
    (_, character: string) => `\uE000${character.charCodeAt(0)}\uE001`,
  )
  return MARKUP.reduce((rest, [markup, words]) => rest.replace(markup, words), hidden).replace(
    HIDDEN_CHARACTER,
    (_, code: string) => String.fromCharCode(Number(code)),
  )
}

function emphasis(opening: string, sign: string, closing = opening): [RegExp, string] {
  const edge = `[^\\s${sign}]`
  return [new RegExp(`${opening}(${edge}(?:[^${sign}]*${edge})?)${closing}`, 'gu'), '$1']
}
