import { Lexer } from 'marked'
import { UNSPACED_SCRIPTS } from '../../values/unspacedScripts'

const { breaks } = Lexer.rules.inline

/**
 * Rules for bold and other formatting in languages without spaces between words, such as Japanese.
 * By Markdown's own rules, "**重要：**明日まで" isn't bold, because no space follows the second "**".
 */
export const unspacedRules = {
  punctuation: new RegExp(
    breaks.punctuation.source.replace('\\p{S}', `$&${UNSPACED_SCRIPTS}`),
    'u',
  ),
  emStrongRDelimAst: withUnspaced(breaks.emStrongRDelimAst, '\\*+'),
  delRDelim: withUnspaced(breaks.delRDelim, '~~?'),
}

function withUnspaced(rule: RegExp, marker: string): RegExp {
  const opens = `[\\s\\p{P}\\p{S}](${marker})`
  const opensOrCloses = `[\\p{P}\\p{S}](${marker})(?!`
  const [before = '', after = ''] = rule.source
    .replace(opens, `(?:\\s|[\\p{P}\\p{S}](?!${marker}~*[${UNSPACED_SCRIPTS}]))(${marker})`)
    .split(opensOrCloses)
  const next = after.replace('\\p{S}]', `\\p{S}${UNSPACED_SCRIPTS}]`)
  return new RegExp(before + opensOrCloses + next, rule.flags)
}
