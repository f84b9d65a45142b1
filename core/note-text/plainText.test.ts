import { expect, test } from 'vitest'
import { snippetText, stripInlineMarkdown } from './plainText'

test.each([
  ['***all*** **two** *one* ~~gone~~ `code` ``a``', 'all two one gone code a'],
  ['___all___ __two__ _one_ snake_case_name', 'all two one snake_case_name'],
  ['* star* **a **', '* star* **a **'],
  ['*a \\* b* \\_c\\_', 'a * b _c_'],
  ['<https://a.example/b> <me@a.example> <b@c>', 'https://a.example/b me@a.example <b@c>'],
  ['a<BR />b <span class="x">c</span> <video>', 'a b c <video>'],
  ['![cat](c.png) [page](https://a.example/x_(y)) [ref][1] [x]', 'cat page [ref][1] [x]'],
  ['a&#32;b&#9;c &#65; `&#32;` \\&#32;', 'a b\tc &#65; &#32; &#32;'],
  ['$x^*$ *or* $\\{a*b*c\\}$, $5 *or* $6', '$x^*$ or $\\{a*b*c\\}$, $5 or $6'],
  ['**$HOME** or **$PATH**', '$HOME or $PATH'],
  ['# one\n- *two*', '# one\n- two'],
  [undefined, ''],
])('%j without inline markup is %j', (text, words) => {
  expect(stripInlineMarkdown(text)).toBe(words)
})

test.each([
  ['++a ‹fo›und++ *b\nc*', 'a ‹fo›und *b\nc*'],
  ['**‹bold›** _‹em›_ x‹y›', '‹bold› ‹em› x‹y›'],
  ['=={‹green›}‹plum›== tree', '‹plum› tree'],
  ['…‹green›}plum== tree', '…plum tree'],
  ['a =={green}‹plum› tree…', 'a ‹plum› tree…'],
  ['[‹page›](https://a.example/‹page›)', '‹page›'],
  ['‹a›&#‹32›;b', '‹a› b'],
])('the snippet %j, with its matches in ‹›, is shown as %j', (snippet, shown) => {
  expect(snippetText(snippet, '‹›')).toBe(shown)
})
