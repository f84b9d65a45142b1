import { expect, test } from 'vitest'
import { pressAtCaret } from './linkKeys'
import { openNote } from './testNote'

test.each([
  ['the link around the caret', 'See [the pl|an](https://a.example).', 'https://a.example'],
  ['the link before the caret', '- See [the plan](https://a.example)|', 'https://a.example'],
  ['the picture after the caret', '|![hat](fendles://attachment/hat)', 'fendles://attachment/hat'],
  ['nothing at other words', 'See| [the plan](https://a.example).', undefined],
  ['nothing in code', '```\nhttps://a.exa|mple\n```', undefined],
])('opens %s', (_what, note, href) => {
  const message = pressAtCaret(openNote(note).view.state)
  expect(message).toEqual(href === undefined ? null : { type: 'link-press', href })
})
