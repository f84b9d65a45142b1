import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { repairMergedLines } from './repairMergedLines'

type Edit = (body: Y.Text) => void

const replace =
  (old: string, text: string): Edit =>
  (body) => {
    const at = body.toString().indexOf(old)
    body.delete(at, old.length)
    body.insert(at, text)
  }

const insertAfter =
  (words: string, text: string): Edit =>
  (body) =>
    body.insert(body.toString().indexOf(words) + words.length, text)

const tick =
  (words: string): Edit =>
  (body) => {
    const at = body.toString().indexOf(`[ ] ${words}`) + 1
    body.delete(at, 1)
    body.insert(at, 'x')
  }

/** The text on the server after both edits, made by two devices that were unaware of each other. */
function merged(text: string, [first, second]: [Edit, Edit]): string {
  const server = new Y.Doc()
  server.getText('body').insert(0, text)
  const start = Y.encodeStateAsUpdate(server)
  const serverVector = Y.decodeStateVector(Y.encodeStateVector(server))
  for (const edit of [first, second]) {
    const device = new Y.Doc()
    Y.applyUpdate(device, start)
    const updates: Uint8Array[] = []
    device.on('update', (update: Uint8Array) => updates.push(update))
    edit(device.getText('body'))
    const update = Y.mergeUpdates(updates)
    Y.applyUpdate(server, update)
    repairMergedLines(server.getText('body'), Y.decodeUpdate(update), serverVector)
  }
  return server.getText('body').toString()
}

const TEXT = '- [ ] milk\n- [ ] eggs\nEnd'
const DELETE_MILK = replace('- [ ] milk\n', '')

test.each<[string, Edit, Edit, string]>([
  [
    'adds words to that line',
    DELETE_MILK,
    insertAfter('milk', ' and tea'),
    ' and tea\n- [ ] eggs\nEnd',
  ],
  ['rewrites that line', DELETE_MILK, replace('[ ] milk', '[x] tea'), '[x] tea\n- [ ] eggs\nEnd'],
  ['ticks that line', DELETE_MILK, tick('milk'), '- [ ] eggs\nEnd'],
  [
    'ticks that line, and the next line has no checkbox',
    replace('- [ ] eggs\n', ''),
    tick('eggs'),
    '- [ ] milk\nEnd',
  ],
  ['changes the next line', DELETE_MILK, replace('eggs', 'ham'), '- [ ] ham\nEnd'],
])(
  'keeps the rest of a checklist intact if one device deletes a line and another %s',
  (...given) => {
    const [, deletes, writes, text] = given
    expect([merged(TEXT, [deletes, writes]), merged(TEXT, [writes, deletes])]).toEqual([text, text])
  },
)

test('doesn’t separate two lines that one device has joined', () => {
  const join: Edit = (body) => {
    insertAfter('milk', ' x')(body)
    replace('\n- [ ] eggs', '- [ ] eggs')(body)
  }
  expect(merged(TEXT, [join, insertAfter('End', '.')])).toBe('- [ ] milk x- [ ] eggs\nEnd.')
})
