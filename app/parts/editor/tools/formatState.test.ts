import { expect, test } from 'vitest'
import { formatGroups } from './formatState'

test('leaves out disabled commands and empty groups', () => {
  const groups = formatGroups({
    active: ['style.monospace'],
    disabled: [
      ...(['mark.bold', 'mark.italic', 'mark.underline', 'mark.strike', 'mark.code'] as const),
      ...(['highlight.yellow', 'highlight.green', 'list.indent', 'list.outdent'] as const),
    ],
    href: null,
  })
  const offered = groups.map(({ label, commands }) => [label, commands.length])
  expect(offered).toEqual([
    ['Style', 6],
    ['Highlight', 2],
    ['List', 3],
  ])
  const active = groups.flatMap(({ commands }) => commands).filter(({ isActive }) => isActive)
  expect(active.map(({ label }) => label)).toEqual(['Code block'])
})
