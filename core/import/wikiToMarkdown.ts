import { codeLines } from '../note-text/writing/codeLines'
import { changeLines } from './outsideCode'

/** Some wikis write properties like the header of a mail, above the first empty line. */
const HEADER = /^Content-Type: text\/.*\nWiki-Format: .*\n((?:[\w-]+: .*\n)*)/
/**
 * Code between "{{{code: lang="sh"" and "}}}", or between lines of "'''", which can also be part of other code. No line
 * inside looks like the first or last one, which avoids quadratic time.
 */
const CODE_BLOCK =
  /^[ \t]*(?:\{\{\{code:(?: lang="([\w+#-]*)")?.*\n((?:(?![ \t]*(?:\{\{\{code:|\}\}\})).*\n)*)[ \t]*\}\}\}|'''[ \t]*\n((?:(?![ \t]*''').*\n)*)[ \t]*''')[ \t]*$/gm
/** The largest heading has six signs on each side, the smallest two. */
const HEADING = /^(={2,6})[ \t](.*)[ \t]\1[ \t]*$/
const DONE_TASK = /^([ \t]*)\[\*\](?= )/
/** Such as "{{./sea.png?width=300}}", and "{{..\sea.png}}" from Windows. */
const PICTURE = /\{\{\.{1,2}[\\/](?:[^{}?]*[\\/])?([^{}?\\/]+)(?:\?[^{}]*)?\}\}/g
/** Italic text, such as "//sea//", but not the "//" of a web address. */
const ITALICS = /(?<![:\w/])\/\/(?=\S)([^/]+)(?<=\S)\/\/(?![\w/])/g

/** Converts a wiki page to Markdown. Returns any other text as it is. */
export function wikiToMarkdown(text: string): string {
  if (!HEADER.test(text)) return text
  const markdown = text
    .replace(HEADER, '---\n$1---\n')
    .replace(CODE_BLOCK, (_block, lang = '', code, verbatim) =>
      codeLines({ type: 'code', lang, text: (code ?? verbatim).slice(0, -1) }).join('\n'),
    )
  return changeLines(markdown, (line) =>
    line
      .replace(HEADING, (_line, signs, words) => `${'#'.repeat(7 - signs.length)} ${words}`)
      .replace(DONE_TASK, '$1[x]')
      .replace(PICTURE, '![](./$1)')
      .replace(ITALICS, '*$1*'),
  )
}
