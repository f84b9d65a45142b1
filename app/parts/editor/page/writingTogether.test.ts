import type { Transaction } from '@codemirror/state'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { applyUpdateKeepingLines } from '@fendles/core/note-document/applyUpdateKeepingLines'
import { countDeleted } from '@fendles/core/note-document/countDeleted'
import { editText } from '@fendles/core/note-document/editText'
import { mergeSentText, repairMergedText } from '@fendles/core/note-document/mergeSentText'
import { SERVER_CLIENT_IDS } from '@fendles/core/note-document/writerIds'
import { lettersOf } from '@fendles/core/note-text/letters'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { runFormat } from './formatCommands'
import { lineWriters } from './lineWriters'
import { createNoteHistories, FROM_APP, FROM_OTHERS } from './noteHistories'
import { openNote } from './testNote'

/** The random test below tries the same few cases each time. Use `FENDLES_WRITERS=5000` to look for rare faults. */
const { FENDLES_WRITERS: count = 300, FENDLES_WRITERS_SEED: seed = 1 } = process.env

type Device = ReturnType<ReturnType<typeof openServer>['openDevice']>

/** A note on the server, and the editors of two devices that exchange their text with it. */
function openServer(text: string) {
  const server = new Y.Doc()
  const body = server.getText('body')
  body.insert(0, text)

  function receive(sent: Parameters<typeof mergeSentText>[1]): void {
    const merge = mergeSentText(server, sent)
    repairMergedText(server, merge, (writer, edits) => {
      server.clientID = SERVER_CLIENT_IDS[writer]
      editText(body, edits)
    })
  }

  function openDevice(writerId: number) {
    const known = new Y.Doc()
    Y.applyUpdate(known, Y.encodeStateAsUpdate(server))
    const state = Y.encodeStateAsUpdate(known)
    const { document, undo } = createNoteHistories().open('note', state)
    document.clientID = writerId
    const writers = lineWriters(document)
    const words = document.getText('body')
    let isReceiving = false
    const note = openNote(`|${words}`, (change) => {
      if (!isReceiving)
        writers.during([change], () => document.transact(() => write(change), FROM_APP))
    })
    const unsent: Uint8Array[] = []
    document.on('update', (update: Uint8Array, origin: unknown) => {
      if (origin !== FROM_OTHERS) unsent.push(update)
    })
    words.observe(({ delta, transaction }) => {
      if (transaction.origin === FROM_APP) return
      let at = 0
      const changes = delta.map(({ insert = '', delete: deleted = 0, retain = 0 }) => {
        const from = at
        at += deleted + retain
        return { from, to: from + deleted, insert: String(insert) }
      })
      isReceiving = true
      note.view.dispatch({ changes })
      isReceiving = false
    })

    function write({ changes }: Transaction): void {
      changes.iterChanges((from, to, start, _end, insert) => {
        words.delete(start, to - from)
        if (insert.length > 0) words.insert(start, `${insert}`)
      })
    }

    return {
      text: () => words.toString(),
      undo: () => undo.undo(),
      /** Selects `chosen`, or places the caret there, and does something with it. */
      at(chosen: string, offset: number, work: (editor: typeof note) => void): void {
        const from = words.toString().indexOf(chosen)
        const selection = offset
          ? { anchor: from + offset }
          : { anchor: from, head: from + chosen.length }
        undo.stopCapturing()
        note.view.dispatch({ selection })
        work(note)
      },
      exchange(): void {
        const stateVector = Y.encodeStateVector(known)
        const seen = Y.decodeStateVector(stateVector)
        if (unsent.length > 0) {
          const update = Y.mergeUpdates(unsent.splice(0))
          const ownClocks = Y.decodeStateVector(Y.encodeStateVectorFromUpdate(update))
          const deletedCount = countDeleted(known)
          receive({ update, seen: new Map([...seen, ...ownClocks]), deletedCount })
        }
        const answer = Y.encodeStateAsUpdate(server, stateVector)
        Y.applyUpdate(known, answer)
        const received = { update: answer, seen, origin: FROM_OTHERS }
        editText(words, applyUpdateKeepingLines(document, received))
      },
    }
  }

  return { text: () => body.toString(), openDevice }
}

const format = (words: string, command: FormatCommand) => (device: Device) =>
  device.at(words, 0, ({ view }) => runFormat(view, command))
const erase = (words: string) => (device: Device) =>
  device.at(words, 0, (note) => note.press('Backspace'))
const press = (words: string, offset: number, keys: string) => (device: Device) =>
  device.at(words, offset, (note) => {
    for (const key of keys) {
      if (key === '\n') note.press('Enter')
      else note.type(key)
    }
  })

const correct = (words: string, corrected: string) => (device: Device) =>
  device.at(words, 0, (note) => note.type(corrected))

function exchangeAll(devices: readonly Device[]): void {
  for (let round = 0; round < 4; round++) for (const device of devices) device.exchange()
}

const list = '1. one\n2. two\n3. three'

test.each([
  ['strike out a line', 'Milk\nTea', [format('Milk', 'mark.strike')], '~~Milk~~\nTea'],
  ['make a word italic', 'say bravo', [format('bravo', 'mark.italic')], 'say *bravo*'],
  [
    'make a word bold and delete it',
    'say bravo',
    [format('bravo', 'mark.bold'), erase('bravo')],
    'say ',
  ],
  [
    'make a word bold and split it',
    'say bravo',
    [format('bravo', 'mark.bold'), press('bravo', 3, '\n')],
    'say **bra**\n**vo**',
  ],
  [
    'end bold text and split it',
    'say **bravo**',
    [format('bravo', 'mark.bold'), press('bravo', 3, '\n')],
    'say bra\nvo',
  ],
  [
    'write in bold text and end it',
    'say **bravo charlie**',
    [press('bravo', 5, ' new'), format('bravo charlie', 'mark.bold')],
    'say bravo new charlie',
  ],
  [
    'choose a heading and a checkbox',
    'Milk',
    [format('Milk', 'style.heading'), format('Milk', 'list.checklist')],
    '- [ ] Milk',
  ],
  ['turn a line into code', 'Milk', [format('Milk', 'style.monospace')], '```\nMilk\n```'],
  [
    'add items to a list',
    list,
    [press('one', 3, '\nx'), press('two', 3, '\ny')],
    '1. one\n2. x\n3. two\n4. y\n5. three',
  ],
  [
    'delete an item and add one',
    list,
    [erase('\n2. two'), press('three', 5, '\nx')],
    '1. one\n2. three\n3. x',
  ],
  [
    'join two items and delete one above',
    `${list}\n4. four`,
    [erase('\n4. '), erase('\n2. two')],
    '1. one\n2. threefour',
  ],
  [
    'delete an item and add one above it',
    list,
    [erase('\n3. three'), press('one', 3, '\nx')],
    '1. one\n2. x\n3. two',
  ],
  [
    'move an item, delete one and add one',
    `${list}\n4. four`,
    [
      (device) => {
        device.at('two', 3, (note) => note.press('MoveLineUp'))
        erase('\n3. three')(device)
      },
      press('four', 4, '\nx'),
    ],
    '1. two\n2. one\n3. four\n4. x',
  ],
  [
    'dictate something like a list marker and add an item',
    list,
    [(device) => device.at('two', 3, (note) => note.put('2. ')), press('one', 3, '\nx')],
    '1. one\n2. x\n3. two2. \n4. three',
  ],
  [
    'take an item out of a list and add one below it',
    '1. one\n2. two',
    [format('two', 'list.numbered'), press('two', 3, '\nx')],
    '1. one\n\ntwo\n1. x',
  ],
  [
    'correct a word and add one after it',
    'Mill\nTea',
    [correct('ll', 'lk'), press('Mill', 4, ' and eggs')],
    'Milk and eggs\nTea',
  ],
  [
    'add days to a list of dates',
    '24. May\n25. June',
    [press('May', 3, '\nx'), press('June', 4, '\ny')],
    '24. May\n25. x\n25. June\n26. y',
  ],
])('two people %s at the same time', (_what, start, [first, second = first], merged) => {
  for (const ids of [
    [1, 2],
    [2, 1],
  ]) {
    const server = openServer(start)
    const devices = ids.map(server.openDevice)
    for (const [index, device] of devices.entries()) (index === 0 ? first : second)?.(device)
    exchangeAll(devices)
    expect([server, ...devices].map(({ text }) => text())).toEqual([merged, merged, merged])
  }
})

test.each([
  ['somebody else wrote in it', press('charlie', 4, ' now '), 'char now lie'],
  ['somebody else has undone its deletion too', erase('\ncharlie'), 'charlie'],
])('“Undo” doesn’t bring a deleted line back twice if %s', (_what, change, line) => {
  const server = openServer('alpha\ncharlie\ndelta')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) erase('\ncharlie')(first)
  if (second) change(second)
  exchangeAll(devices)
  first?.undo()
  if (line === 'charlie') second?.undo()
  exchangeAll(devices)
  expect(server.text()).toBe(`alpha\n${line}\ndelta`)
})

test.each([
  [
    'a corrected word',
    'Mill\nTea',
    correct('ll', 'lk'),
    press('Milk', 4, ' and eggs'),
    'Mill and eggs\nTea',
  ],
  [
    'a new item',
    list,
    press('one', 3, '\nx'),
    press('one', 3, '\ny'),
    '1. one\n2. y\n3. two\n4. three',
  ],
])(
  '“Undo” of %s leaves what somebody else has written beside it',
  (_what, start, change, other, text) => {
    const server = openServer(start)
    const devices = [1, 2].map(server.openDevice)
    const [first, second] = devices
    if (first) change(first)
    exchangeAll(devices)
    if (second) other(second)
    exchangeAll(devices)
    first?.undo()
    expect(first?.text()).toBe(text)
    exchangeAll(devices)
    expect(server.text()).toBe(text)
  },
)

test('“Undo” restores a whole word if somebody else has joined its line to the one above', () => {
  const server = openServer('alpha\nbravo\ndelta')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) {
    correct('vo', 'ns')(first)
    erase('\nbrans')(first)
    first.undo()
    first.undo()
  }
  if (second) correct('\n', ' ')(second)
  exchangeAll(devices)
  expect(server.text()).toBe('alpha\nbravo \ndelta')
})

test('“Undo” of a new line deletes all of its text, even if a part was restored and corrected', () => {
  const device = openServer('alpha').openDevice(1)
  press('alpha', 5, '\nbravo')(device)
  erase('bravo')(device)
  device.undo()
  correct('vo', 'ns')(device)
  for (let steps = 0; steps < 2; steps++) device.undo()
  expect(device.text()).toBe('alpha')
})

test('“Undo” of a deleted item leaves no number behind if somebody else has changed the list', () => {
  const server = openServer(`${list}\n4. four`)
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (second) press('three', 5, '\nx')(second)
  exchangeAll(devices)
  if (first) erase('\n3. three')(first)
  second?.undo()
  if (first) erase('\n2. two')(first)
  exchangeAll(devices)
  first?.undo()
  expect(first?.text()).toBe('1. one\n2. two\n3. four')
})

test('“Undo” brings back the whole marker of a line if somebody else has typed a space beside it', () => {
  const server = openServer('alpha\n- [ ] bravo')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) erase('\n- [ ] ')(first)
  if (second) press('alpha', 5, ' ')(second)
  exchangeAll(devices)
  first?.undo()
  exchangeAll(devices)
  expect(server.text()).toBe('alpha \n- [ ] bravo')
})

test('words added after deleting the line below stay in their line if somebody else wrote in the deleted one', () => {
  const server = openServer('bread\noat milk\ntea')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) {
    erase('\noat milk')(first)
    press('bread', 5, ' rolls')(first)
  }
  if (second) press('oat', 3, ' or soy')(second)
  exchangeAll(devices)
  expect(server.text()).toBe('bread rolls\noat or soy milk\ntea')
})

const MARKS = [
  'mark.bold',
  'mark.italic',
  'mark.underline',
  'mark.strike',
  'highlight.green',
] as const

const anyPlan = fc.record({
  start: fc.constantFrom(
    'Aaaa Abbb Accc',
    '1. Aaaa\n2. Abbb\n3. Accc',
    '- [ ] Aaaa Abbb\n- [ ] Accc',
    '**Aaaa Abbb** Accc\n*Addd*',
  ),
  ids: fc.constantFrom([1, 2], [2, 1]),
  steps: fc.array(
    fc.record({
      who: fc.nat(1),
      does: fc.constantFrom('add', 'addLine', 'split', 'erase', 'format', 'undo', 'exchange'),
      word: fc.nat(20),
      mark: fc.constantFrom(...MARKS),
    } as const),
    { minLength: 2, maxLength: 6 },
  ),
})

test('two people who write, format and undo neither see markers nor lose or double a word', {
  timeout: 60_000 + Number(count) * 50,
}, async () => {
  const isRight = fc.property(anyPlan, (plan) => {
    const { texts, words, mayLack } = writeTogether(plan)
    expect(new Set(texts).size).toBe(1)
    const lines = texts[0]?.split('\n') ?? []
    const shown = lines.flatMap((line) =>
      lettersOf(line).filter(({ from }) => lineStartOf(line).length <= from),
    )
    const letters = shown.map(({ node }) => (node.type === 'text' ? node.text : '?')).join('')
    expect(letters).toMatch(/^[a-z ]*$/i)
    const counts = words.map((word) => letters.replaceAll(' ', '').split(word).length - 1)
    expect(
      counts.filter((times, index) => times > 1 || (times === 0 && !mayLack(words[index]))),
    ).toEqual([])
  })
  await fc.assert(isRight, { numRuns: Number(count), seed: Number(seed) })
})

type Plan = typeof anyPlan extends fc.Arbitrary<infer Value> ? Value : never

/** Each word has a capital letter followed by three small ones. */
function writeTogether({ start, ids, steps }: Plan) {
  const server = openServer(start)
  const devices = ids.map(server.openDevice)
  const words = start.match(/[A-Z][a-z]{3}/g)?.map(String) ?? []
  const erased = new Set<string>()
  let hasUndone = false
  for (const [index, { who, does, word, mark }] of steps.entries()) {
    const device = devices[who]
    const visible = words.filter((one) => device?.text().includes(one))
    const chosen = visible[word % visible.length]
    if (does === 'exchange') device?.exchange()
    if (does === 'undo') {
      device?.undo()
      hasUndone = true
    }
    if (!device || !chosen) continue
    if (does === 'split') press(chosen, 2, '\n')(device)
    if (does === 'format') format(chosen, mark)(device)
    if (does === 'erase') {
      erase(chosen)(device)
      erased.add(chosen)
    }
    if (does === 'add' || does === 'addLine') {
      const added = `N${'abcdef'.charAt(index)}ew`
      press(chosen, 4, (does === 'add' ? ' ' : '\n') + added)(device)
      words.push(added)
    }
  }
  exchangeAll(devices)
  return {
    texts: [server.text(), ...devices.map(({ text }) => text())],
    words,
    mayLack: (word = '') => hasUndone || erased.has(word),
  }
}
