import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { joinDoubledMarks } from './joinDoubledMarks'

/** The line "Milk" on the server after two devices, unaware of each other, each typed something before it. */
function merged(first: string, second: string): string {
  const server = new Y.Doc()
  server.getText('body').insert(0, 'Shop\nMilk\nEggs')
  const start = Y.encodeStateAsUpdate(server)
  for (const [index, typed] of [first, second].entries()) {
    const device = new Y.Doc()
    device.clientID = index + 1
    Y.applyUpdate(device, start)
    for (const [at, letter] of [...typed].entries()) device.getText('body').insert(5 + at, letter)
    Y.applyUpdate(server, Y.encodeStateAsUpdate(device))
  }
  joinDoubledMarks(server.getText('body'))
  return server.getText('body').toString().slice(5, -5)
}

test.each([
  ['- [ ] ', '- [ ] ', '- [ ] Milk'],
  ['- ', '- ', '- Milk'],
  ['## ', '## ', '## Milk'],
  ['- [ ] ', '- ', '- [ ] Milk'],
  ['- ', '## ', '## Milk'],
  ['Oat ', 'Oat ', 'Oat Oat Milk'],
  ['24. ', '- [ ] ', '24. - [ ] Milk'],
  // One person wrote both, so both stay.
  ['- - ', '', '- - Milk'],
])('if two devices type %j and %j before the same line, it becomes %j', (first, second, line) => {
  expect(merged(first, second)).toBe(line)
})
