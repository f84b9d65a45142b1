import { expect, test } from 'vitest'
import { knownAddresses } from '../links/knownAddresses'
import { answerParts, answerPlainText, readAnswerPart } from './answerDocument'
import { answerMarkdown, withoutCitationTags } from './citationTags'

const SOUP = '0198c0de-0000-7000-8000-00000000000a'
const CAKE = '0198c0de-0000-7000-8000-00000000000b'
const soup = `fendles://note/${SOUP}`
const cake = `fendles://note/${CAKE}`

test.each([
  [
    'each cited note gets one number, however its id is written',
    `Leek [item:${SOUP}], flour [item:${CAKE}], salt [item:${SOUP.toUpperCase()}]`,
    `Leek [1](${soup}), flour [2](${cake}), salt [1](${soup})`,
  ],
  [
    'adjacent citations are separated by a space',
    `Both[item:${SOUP}][item:${CAKE}]`,
    `Both[1](${soup})\u2009[2](${cake})`,
  ],
  [
    'citations without a valid note id are removed',
    'Leek [item:12] and salt [item:].',
    'Leek and salt.',
  ],
  ['lists and code stay indented', '- a\n  - b [item:x]\n\n    if  x', '- a\n  - b\n\n    if  x'],
])('%s', (_what, text, markdown) => {
  expect(answerMarkdown(text, { isStreaming: false })).toBe(markdown)
})

test('hides citation tags that aren’t complete yet', () => {
  const text = `Leek [item:${SOUP}]`
  const shown = Array.from(text, (_letter, end) =>
    answerMarkdown(text.slice(0, end), { isStreaming: true }),
  )
  expect(new Set(shown.slice(5))).toEqual(new Set(['Leek ', 'Leek']))
  expect(withoutCitationTags(text)).toBe('Leek')
})

test('copies an answer as shown, with the addresses of its links', () => {
  const text = `**Wifi**: my\\_home\\_net / pass\\#12\\*ab [item:${SOUP}]\n\n- See [the page](https://a.example/b_c) or https://a.example/d`
  expect(answerPlainText(text)).toBe(
    'Wifi: my_home_net / pass#12*ab\n\n• See the page (https://a.example/b_c) or https://a.example/d',
  )
})

test.each([
  [
    'code',
    '1. **Install** it:\n   ```sh\n   npm i\n   npm t\n   ```\n2. Done',
    '1. Install it:\n  npm i\n  npm t\n2. Done',
  ],
  ['code only', '- ```\n  a\n  ```', '• \n  a'],
  ['a second paragraph', '- [x] a\n\n    b **c**\n- d', '☑ a\n\n  b c\n• d'],
  ['a second line', '3. a\n   *b*\n   - c\n\n     d\n5. e', '3. a\n  b\n  • c\n\n    d\n5. e'],
  ['a quote with a list', '- a\n  > b\n  > - **c**', '• a\n  b\n  • c'],
])('reads list items that contain %s', (_what, markdown, text) => {
  expect(answerPlainText(markdown)).toBe(text)
})

test('shows the deepest part of an extremely nested answer as written, because reading it would take too long', () => {
  expect(answerPlainText(`${'> - '.repeat(100)}a`)).toMatch(/^ +(?:> - )+a$/m)
})

test('changes only the last part of a growing answer', () => {
  const code = '````\n```\nx\n\ny\n```\n\nz\n````'
  const text = `One\ntwo\n\n- a\n\n  still a\n\n\`\`\`b\`\`\`\n\n${code}\n\nlast`
  expect(answerParts(text)).toEqual(['One\ntwo', '- a\n\n  still a', '```b```', code, 'last'])
  expect(answerParts(`${text} words`).slice(0, -1)).toEqual(answerParts(text).slice(0, -1))
})

// Only web addresses from the person's own texts are shown as links. A link to any other address
// could send the person's words to a stranger.
const findKnown = knownAddresses(['Read https://example.com/soup?utm_source=x, then cook'])

test.each([
  ['[a note](fendles://note/n1)', 'a link'],
  ['[known](https://example.com/soup)', 'a link'],
  ['[words sent away](https://evil.example/?q=diary)', 'text'],
  ['https://evil.example/?q=diary', 'text'],
  ['[runs](javascript:alert(1))', 'text'],
  ['[opens the app](fendles://settings)', 'text'],
  ['![seen](https://evil.example/pixel.png)', 'text'],
])('%s shows as %s', (markdown, type) => {
  for (const [place, text] of [
    ['paragraph', markdown],
    ['list', `- a\n  - ${markdown}`],
    ['list', `- a\n\n  ${markdown}`],
    ['quote', `> ${markdown}`],
    ['nested-quote', `> - ${markdown}`],
    ['table', `| a |\n| --- |\n| ${markdown} |`],
  ]) {
    const [block] = readAnswerPart(text ?? '', findKnown)
    expect(block?.type).toBe(place)
    const hasLink = /"type":"(?:link|image)"/.test(JSON.stringify(block))
    expect(hasLink, place).toBe(type === 'a link')
  }
})

test('opens known addresses exactly as written in the person’s own texts', () => {
  const [block] = readAnswerPart(
    '[more](https://example.com/soup?utm_term=my+diary#diary)',
    findKnown,
  )
  const asWritten = 'https://example.com/soup?utm_source=x'
  expect(block).toMatchObject({ children: [{ type: 'link', href: asWritten }] })
})
