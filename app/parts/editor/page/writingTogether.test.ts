/*
 * Simulates people who edit one note at the same time and checks the text that results once their
 * changes have been merged. Each device pairs an editor with a Yjs document: edits in the editor
 * are written to the document, while undone, redone and received changes go back to the editor.
 * Nothing travels by itself; a device's updates queue up until `exchange` sends them and fetches
 * the answer, so the order of these calls decides who knew what. The first tests compare fixed
 * edits with an exact merged text. The last two run random edits and check only rules that must
 * hold for each plan, such as that no word or typed letter is lost.
 */
import type { Transaction } from '@codemirror/state'
import type { FormatCommand } from '@fendles/core/editor-messages/phoneMessages'
import { applyUpdateKeepingLines } from '@fendles/core/note-document/applyUpdateKeepingLines'
import { countDeleted } from '@fendles/core/note-document/countDeleted'
import { editText } from '@fendles/core/note-document/editText'
import { mergeSentText, repairMergedText } from '@fendles/core/note-document/mergeSentText'
import { lettersOf } from '@fendles/core/note-text/letters'
import { lineStartOf } from '@fendles/core/note-text/lineStart'
import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { moveText } from './clipboard/dragging'
import { runFormat } from './formatCommands'
import { lineWriters } from './lineWriters'
import { createNoteHistories, FROM_APP, FROM_OTHERS } from './noteHistories'
import { openNote } from './testNote'
import { tick } from './widgets'

/** The random tests below try the same few cases each time. Use `FENDLES_WRITERS=5000` to look for rare faults. */
const { FENDLES_WRITERS: count = 300, FENDLES_WRITERS_SEED: seed = 8 } = process.env

/**
 * If two people move the same line, or one moves it and the other rewrites it, both versions stay, because a repair that
 * guessed wrong would delete words. The same happens if both delete a word, undo that and go on writing there. A marker such
 * as "1. " can stay too. In random plans, this happens in about 2%.
 */
const MAX_FLAWED = 0.03

type Device = ReturnType<ReturnType<typeof openServer>['openDevice']>

/** A note on the server, and the editors of two devices that exchange their text with it. */
function openServer(text: string) {
  const server = new Y.Doc()
  const body = server.getText('body')
  body.insert(0, text)

  // Merging and repairing belong together: the repair works on what the merge returns, and both
  // change the server's document before any device asks for its answer.
  function receive(sent: Parameters<typeof mergeSentText>[1]): void {
    repairMergedText(server, mergeSentText(server, sent))
  }

  // It uses no `this`, so tests can pass it straight to `map`. A device starts with what the
  // server has at that moment, so open all devices before the first edit if they shall start from
  // the same text.
  function openDevice(writerId: number) {
    // Holds only what the server has sent, whereas `document` also contains text that is still
    // unsent. `exchange` needs this difference to tell the server what the device had really seen.
    const known = new Y.Doc()
    Y.applyUpdate(known, Y.encodeStateAsUpdate(server))
    const state = Y.encodeStateAsUpdate(known)
    const { document, undo } = createNoteHistories().open('note', state)
    // `at` ends each step. On a busy machine, a pause while typing would end it too.
    undo.captureTimeout = Number.POSITIVE_INFINITY
    // Yjs orders text that two people insert at the same place by their client ids. Fixed ids make
    // each result repeatable, and swapping them tests the other order.
    document.clientID = writerId
    const writers = lineWriters(document)
    const words = document.getText('body')
    // Is true while a change from the document is being shown in the editor. Without it, the
    // editor's callback would write that change into the document a second time.
    let isReceiving = false
    const note = openNote(`|${words}`, (change) => {
      if (!isReceiving)
        writers.during([change], () => document.transact(() => write(change), FROM_APP))
    })
    const unsent: Uint8Array[] = []
    // Undoing and redoing must be sent too, so everything is queued except what came from the
    // server.
    document.on('update', (update: Uint8Array, origin: unknown) => {
      if (origin !== FROM_OTHERS) unsent.push(update)
    })
    // Shows undone, redone and received changes in the editor. Changes with `FROM_APP` began
    // there, so showing them again would double them.
    words.observe(({ delta, transaction }) => {
      if (transaction.origin === FROM_APP) return
      // CodeMirror expects all positions in terms of the text before the change, so `at` moves on
      // by kept and deleted letters but not by inserted ones. Keeping 3, deleting 2 and inserting
      // "x" gives an empty change at 0, a deletion from 3 to 5 and an insertion at 5.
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
      // The changes are applied one after the other, so each needs its position in the new text,
      // `start`, while the deleted length comes from the old one. If the letter at 0 becomes "xyz"
      // and the letter at 5 is deleted, the second deletion must happen at 7.
      changes.iterChanges((from, to, start, _end, insert) => {
        words.delete(start, to - from)
        if (insert.length > 0) words.insert(start, `${insert}`)
      })
    }

    return {
      text: () => words.toString(),
      undo: () => undo.undo(),
      redo: () => undo.redo(),
      /** Selects `chosen`, or places the caret there, and does something with it. */
      at(chosen: string, offset: number, work: (editor: typeof note) => void): void {
        // Finds the first occurrence only, so a test has to choose words that are unique up to
        // that point, or add a line break to them.
        const from = words.toString().indexOf(chosen)
        // An offset of 0 selects the words, so it can't mean a caret before the first letter. A
        // larger offset may pass the end of the words: "Party" with 6 places the caret at the
        // start of the next line.
        const selection = offset
          ? { anchor: from + offset }
          : { anchor: from, head: from + chosen.length }
        // Makes each call of `at` one step for “Undo”, however many keys `work` presses.
        undo.stopCapturing()
        note.view.dispatch({ selection })
        work(note)
      },
      exchange(): void {
        // Taken before anything is sent, because the answer has to contain everything `known`
        // lacks. That includes this device's own text, which reaches `known` only by way of the
        // server.
        const stateVector = Y.encodeStateVector(known)
        const seen = Y.decodeStateVector(stateVector)
        if (unsent.length > 0) {
          // `splice(0)` empties the queue while it hands over the updates, so nothing is sent
          // twice.
          const update = Y.mergeUpdates(unsent.splice(0))
          const ownClocks = Y.decodeStateVector(Y.encodeStateVectorFromUpdate(update))
          // A state vector tells which insertions a device has, but nothing about deletions, so
          // these are counted separately. The count has to be taken before the answer changes
          // `known`.
          const deletedCount = countDeleted(known)
          // For the same client, the later entry of the map wins, so clocks from the update
          // replace those from `known`.
          receive({ update, seen: new Map([...seen, ...ownClocks]), deletedCount })
        }
        const answer = Y.encodeStateAsUpdate(server, stateVector)
        Y.applyUpdate(known, answer)
        const received = { update: answer, seen, origin: FROM_OTHERS }
        // The received changes alone may not be the end of it: `applyUpdateKeepingLines` returns
        // further edits, and these are written into the text here.
        editText(words, applyUpdateKeepingLines(document, received))
      },
    }
  }

  return { text: () => body.toString(), openDevice }
}

/**
 * This and the following helpers return a function that waits for a device, so the tables below
 * can list steps before any device exists, and both people can run the same step.
 */
const format = (words: string, command: FormatCommand) => (device: Device) =>
  device.at(words, 0, ({ view }) => runFormat(view, command))
const erase = (words: string) => (device: Device) =>
  device.at(words, 0, (note) => note.press('Backspace'))
/**
 * Line breaks are pressed as Enter, so that the editor can continue a list, and the other
 * characters are typed one by one, as a person would do it.
 */
const press = (words: string, offset: number, keys: string) => (device: Device) =>
  device.at(words, offset, (note) => {
    for (const key of keys) {
      if (key === '\n') note.press('Enter')
      else note.type(key)
    }
  })

const move = (words: string, key: 'MoveLineUp' | 'MoveLineDown') => (device: Device) =>
  device.at(words, words.length, (note) => note.press(key))
const drag = (words: string, behind: string) => (device: Device) =>
  device.at(words, 0, ({ view }) => {
    // The target is the end of `behind` in the text as it is before the move, while the dragged
    // words are still in their old place.
    const to = device.text().indexOf(behind) + behind.length
    view.dispatch(moveText(view.state, view.state.selection.main, to))
  })
/**
 * Cuts words and pastes them as a line of their own. `above` has to begin with a line break, so
 * that offset 1 is the start of the line that follows it. This takes two steps for “Undo”.
 */
const moveWords = (words: string, above: string) => (device: Device) => {
  erase(words)(device)
  device.at(above, 1, (note) => {
    note.put(words)
    note.press('Enter')
  })
}
const tickLine = (words: string) => (device: Device) =>
  device.at(words, words.length, ({ view }) => tick(view, view.state.selection.main.head))

/**
 * Typing replaces the selected words, so only the letters that differ need to be chosen: "ll" to
 * "lk" makes "Milk" out of "Mill".
 */
const correct = (words: string, corrected: string) => (device: Device) =>
  device.at(words, 0, (note) => note.type(corrected))

function exchangeAll(devices: readonly Device[]): void {
  // The first device can see what the second has sent only in the next round, so one round would
  // leave them with different texts.
  for (let round = 0; round < 4; round++) for (const device of devices) device.exchange()
}

const list = '1. one\n2. two\n3. three'
const tasks = '- [ ] Mill\n- [ ] Tea\n- [ ] Eggs'

// Each row has a name, the text at the start, the changes and the merged text. If there is only
// one change, both people make it, and the result must look as if one person had: "Milk" struck
// out twice is `~~Milk~~`, without a second pair of markers.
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
        // After the move, "two" is item 1 and "one" is item 2, but "three" still has the number 3,
        // so these words can be found.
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
    '1. one\n\ntwo\n3. x',
  ],
  [
    'correct a word and add one after it',
    'Mill\nTea',
    [correct('ll', 'lk'), press('Mill', 4, ' and eggs')],
    'Milk and eggs\nTea',
  ],
  [
    'add a word to the same line, one with another line below it',
    'Tea\nEggs',
    [press('Tea', 3, ' bags\nMilk'), press('Tea', 3, ' bags')],
    'Tea bags bags\nMilk\nEggs',
  ],
  [
    'replace the first word and add one after it',
    'Tea\nEggs',
    [correct('Tea', 'Milk'), press('Tea', 3, ' and bread')],
    'Milk and bread\nEggs',
  ],
  ['correct a number in the same way', 'Milk 716 ml', [correct('716', '744')], 'Milk 744 ml'],
  [
    'delete a word and undo that',
    'alpha bravo',
    [
      (device) => {
        erase(' bravo')(device)
        // Both people restore the word, yet it has to appear once.
        device.undo()
      },
    ],
    'alpha bravo',
  ],
  [
    'restore a deleted word and split it',
    tasks,
    [
      (device) => {
        erase('Eggs')(device)
        // Yjs undoes a deletion by inserting a copy of the word. The other person splits the old
        // word, so the line break can't divide the copy: "Eggs" stays whole, and an empty task
        // follows it.
        device.undo()
        format('Mill', 'list.checklist')(device)
      },
      press('Eggs', 2, '\n'),
    ],
    'Mill\n- [ ] Tea\n- [ ] Eggs\n- [ ] ',
  ],
  [
    'move a task and tick it',
    tasks,
    [move('Mill', 'MoveLineDown'), tickLine('Tea')],
    '- [x] Tea\n- [ ] Mill\n- [ ] Eggs',
  ],
  [
    'write in a task and move it',
    tasks,
    [press('Mill', 4, ' bread'), move('Tea', 'MoveLineUp')],
    '- [ ] Tea\n- [ ] Mill bread\n- [ ] Eggs',
  ],
  [
    'correct a task and move it',
    tasks,
    [correct('ll', 'lk'), move('Tea', 'MoveLineUp')],
    '- [ ] Milk\n- [ ] Tea\n- [ ] Mill\n- [ ] Eggs',
  ],
  [
    'number the first task and move it',
    tasks,
    [format('Mill', 'list.numbered'), move('Tea', 'MoveLineUp')],
    '- [ ] Tea\n- [ ] Mill\n- [ ] Eggs',
  ],
  [
    'begin a line with a day and move it',
    'Party\nMay\nJune',
    [press('Party', 6, '24. '), move('June', 'MoveLineUp')],
    'Party\nJune\n24. May',
  ],
  [
    'drag two lines and write in one',
    'alpha\nbravo\ncharlie\ndelta',
    [drag('\nbravo\ncharlie', 'delta'), press('bravo', 5, ' and more')],
    'alpha\ndelta\nbravo and more\ncharlie',
  ],
  [
    'cut and paste the words of a line, without its line break, and add more',
    'alpha\nbravo charlie\ndelta\necho',
    [moveWords('bravo charlie', '\necho'), press('charlie', 7, ' and more')],
    'alpha\n\ndelta\nbravo charlie and more\necho',
  ],
  [
    'write at the end of a highlighted line and move it',
    'alpha\n==bravo==\ncharlie',
    [press('bravo', 5, ' and more'), move('charlie', 'MoveLineUp')],
    'alpha\ncharlie\n==bravo and more==',
  ],
  [
    'split a line and move it',
    'alpha\nbravo\ncharlie',
    [press('bravo', 3, '\n'), move('charlie', 'MoveLineUp')],
    'alpha\ncharlie\nbra\nvo',
  ],
  [
    'delete a line, with the line break before or after it',
    'alpha\nbravo\ncharlie',
    [erase('\nbravo'), erase('bravo\n')],
    'alpha\ncharlie',
  ],
  [
    'take a date out of a list and add one below it',
    '24. May',
    [format('May', 'list.checklist'), press('May', 3, '\nx')],
    '- [ ] 24\\. May\n25. x',
  ],
  [
    'type a day and add a word',
    '1. May\n3. June',
    [press('June', 4, '\n5. x'), press('May', 3, ' y')],
    '1. May y\n3. June\n5. x',
  ],
  [
    'add days to a list of dates',
    '24. May\n25. June',
    [press('May', 3, '\nx'), press('June', 4, '\ny')],
    '24. May\n25. x\n25. June\n26. y',
  ],
])('two people %s at the same time', (_what, start, [first, second = first], merged) => {
  // Neither person may have an advantage, so the same merged text is expected with either order of
  // the client ids.
  for (const ids of [
    [1, 2],
    [2, 1],
  ]) {
    const server = openServer(start)
    const devices = ids.map(server.openDevice)
    for (const [index, device] of devices.entries()) (index === 0 ? first : second)?.(device)
    exchangeAll(devices)
    // The devices are compared as well as the server, because a device that shows something else
    // would go on editing a different text.
    expect([server, ...devices].map(({ text }) => text())).toEqual([merged, merged, merged])
  }
})

// The first person makes all changes of a row, the second a single correction. Only the last value
// of the first person counts: 2 becomes 5 and then 3, so "3 4" remains. After an undo, the old 2
// stays beside the 4.
test.each([
  ['3', '4', [correct('2', '3')], 'buy 3 4 eggs'],
  ['3', 'two or 4', [correct('2', '3')], 'buy 3 two or 4 eggs'],
  ['5 and then 3', '4', [correct('2', '5'), correct('5', '3')], 'buy 3 4 eggs'],
  ['3, undone', '4', [correct('2', '3'), (device: Device) => device.undo()], 'buy 2 4 eggs'],
])('two different corrections of a number aren’t joined: %s, %s', (_, other, changes, merged) => {
  const server = openServer('buy 2 eggs')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) for (const change of changes) change(first)
  if (second) correct('2', other)(second)
  exchangeAll(devices)
  expect(server.text()).toBe(merged)
})

// `corrector` is the index of the person who types "brvao" and corrects it: 1 is the other person,
// 0 the one who types the star.
test.each([
  ['writes, and had corrected that word', 1, press('delta', 5, ' echo')],
  ['deletes a word', 0, erase('delta')],
])('a star typed behind a corrected word stays while somebody else %s', (_, corrector, change) => {
  const server = openServer('alpha\ndelta')
  const devices = [1, 2].map(server.openDevice)
  const [writer, other] = devices
  const author = devices[corrector]
  if (author) press('alpha', 5, ' brvao')(author)
  exchangeAll(devices)
  if (author) correct('vao', 'avo')(author)
  // Both have to know the corrected word before they go on, so that only the last two changes
  // happen at the same time.
  exchangeAll(devices)
  if (other) change(other)
  if (writer) press('bravo', 5, '*')(writer)
  // In reversed order, the other person's change is on the server before the star arrives.
  exchangeAll(devices.toReversed())
  expect(server.text()).toContain('alpha bravo*\n')
})

test.each([
  ['deletes letters in the same line', press('bravo', 5, '*'), erase('ph'), 'ala bravo*'],
  ['adds a space to the replaced words', correct('alpha bravo', '*'), press('bravo', 5, ' '), '* '],
])('a typed star stays while somebody else %s', (_, type, change, merged) => {
  const server = openServer('alpha bravo')
  const devices = [1, 2].map(server.openDevice)
  const [writer, other] = devices
  if (writer) type(writer)
  if (other) change(other)
  exchangeAll(devices.toReversed())
  expect(server.text()).toBe(merged)
})

test('bold text typed with stars stays bold if somebody else’s words arrive before the last star', () => {
  const server = openServer('alpha\nbravo')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  // Everything happens within one `at`, so the caret isn't placed again after the exchange. The
  // last star shows that received text has left the caret where it was.
  first?.at('alpha', 5, (note) => {
    for (const key of ' **no*') note.type(key)
    if (second) press('bravo', 5, ' charlie')(second)
    exchangeAll(devices)
    note.type('*')
  })
  exchangeAll(devices)
  expect(server.text()).toBe('alpha **no**\nbravo charlie')
})

test('a tick follows its line if the line above is moved too, before the tick has arrived', () => {
  const server = openServer(`${tasks}\n- [ ] Rye`)
  // The order of the following steps matters. The server knows the first move when the tick
  // arrives, but the ticking device doesn't, and the second move is sent only after the tick.
  // "Rye" thus passes "Eggs" and then "Tea", and the tick must stay with "Eggs".
  const [mover, ticker] = [server.openDevice(1), server.openDevice(2)]
  move('Rye', 'MoveLineUp')(mover)
  mover.exchange()
  tickLine('Eggs')(ticker)
  move('Rye', 'MoveLineUp')(mover)
  exchangeAll([ticker, mover])
  expect(server.text()).toBe('- [ ] Mill\n- [ ] Rye\n- [ ] Tea\n- [x] Eggs')
})

test('an item that gets another number while it is empty keeps what is typed then', () => {
  const server = openServer('1. one\n2. two')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  first?.at('two', 3, (note) => {
    note.press('Enter')
    // This new item turns the empty item 3 into item 4 while the caret is in it, so "three" has to
    // be typed behind the changed number.
    if (second) press('one', 3, '\nmore')(second)
    exchangeAll(devices)
    note.type('three')
  })
  exchangeAll(devices)
  expect(server.text()).toBe('1. one\n2. more\n3. two\n4. three')
})

test('“Undo” doesn’t bring a deleted line back twice if somebody else wrote in it', () => {
  const server = openServer('alpha\ncharlie\ndelta')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  if (first) erase('\ncharlie')(first)
  if (second) press('charlie', 4, ' now ')(second)
  exchangeAll(devices)
  first?.undo()
  exchangeAll(devices)
  expect(server.text()).toBe('alpha\nchar now lie\ndelta')
})

// Both lines or words were really typed, so they have to stay although they are equal. The second
// exchange checks this again once the text after them is gone and another change has been merged.
test.each([
  ['line', 'Tea\nEggs', '\nMilk', '\nEggs', 'Tea bags\nMilk\nMilk'],
  ['word', 'Tea eggs', ' very', ' eggs', 'Tea bags very very'],
])(
  'two people who add the same %s both keep it, even after what follows was deleted',
  (_what, start, added, next, kept) => {
    const server = openServer(start)
    const devices = [1, 2].map(server.openDevice)
    for (const device of devices) device.at('Tea', 3, (note) => note.put(added))
    exchangeAll(devices)
    const [first, second] = devices
    if (first) erase(next)(first)
    if (second) press('Tea', 3, ' bags')(second)
    exchangeAll(devices)
    expect(server.text()).toBe(kept)
  },
)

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
    // Checked before and after the exchange: the undo has to be right on the device itself, and
    // merging it mustn't change the text again.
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
    // The first undo brings back "brans" with its line break, the second turns it into "bravo".
    // The other person has replaced only the original line break, not the restored one, so the
    // lines stay apart.
    first.undo()
    first.undo()
  }
  if (second) correct('\n', ' ')(second)
  exchangeAll(devices)
  expect(server.text()).toBe('alpha\nbravo \ndelta')
})

test('“Undo” restores each earlier text after words were cut and pasted around each other', async () => {
  // The text has 29 characters, and a cut can remove up to 8 of them. An offset of 25 can then be
  // behind the end, which leaves nothing to cut or no place to paste.
  const offset = fc.nat(25)
  const anyMove = fc.record({ from: offset, length: fc.integer({ min: 1, max: 8 }), to: offset })
  const isRight = fc.property(fc.array(anyMove, { maxLength: 4 }), (moves) => {
    const device = openServer('abcdef ghijk\nlmnopq rstuv\nwyz').openDevice(1)
    const texts = [device.text()]
    const change = (words: string, work: (device: Device) => void) => {
      // A step that does nothing must not add a text, because the loop at the end expects one undo
      // for each text after the first.
      if (words === '') return
      work(device)
      texts.push(device.text())
    }
    for (const { from, length, to } of moves) {
      const cut = device.text().slice(from, from + length)
      change(cut, erase(cut))
      const next = device.text().charAt(to)
      // Pastes by replacing the next character with the cut words and that same character. Without
      // a next character, `cut && next` is empty, and the words stay deleted.
      change(cut && next, correct(next, cut + next))
    }
    // Goes from the newest text to the oldest, checking each before undoing the step that led to
    // it. The last undo finds nothing to do.
    for (const text of texts.reverse()) {
      expect(device.text()).toBe(text)
      device.undo()
    }
  })
  await fc.assert(isRight, { numRuns: 200, seed: 1 })
})

test('“Undo” leaves no numbers behind if a quote is numbered together with the text around it', () => {
  const text = 'alpha\n> bravo\ncharlie'
  const device = openServer(text).openDevice(1)
  format(text, 'list.numbered')(device)
  format('charlie', 'mark.bold')(device)
  for (let steps = 0; steps < 2; steps++) device.undo()
  expect(device.text()).toBe(text)
})

test('“Redo” brings back an “x” that was typed in place of other letters', () => {
  const device = openServer('bos').openDevice(1)
  correct('s', 'x')(device)
  device.undo()
  device.redo()
  expect(device.text()).toBe('box')
})

test('an “x” or dash that is left of pasted lines isn’t taken for a marker', () => {
  const server = openServer('alpha')
  const device = server.openDevice(1)
  device.at('alpha', 5, (note) => note.put('\nsize 2 x 4\nopen 10 - 20'))
  // The spaces around the "x" go one at a time: "2 x 4" becomes "2x 4" and then "2x4". The numbers
  // around the dash follow, while its spaces stay.
  for (const [words, corrected] of [
    ['2 ', '2'],
    [' 4', '4'],
    ['10 ', '9 '],
    ['20', '18'],
  ] as const) {
    correct(words, corrected)(device)
  }
  exchangeAll([device])
  expect(server.text()).toBe('alpha\nsize 2x4\nopen 9 - 18')
})

test('“Undo” of a new line deletes all of its text, even if a part was restored and corrected', () => {
  const device = openServer('alpha').openDevice(1)
  press('alpha', 5, '\nbravo')(device)
  erase('bravo')(device)
  device.undo()
  correct('vo', 'ns')(device)
  // The first undo takes back the correction, the second the new line. Its word is by then a
  // restored copy, not the letters typed at first, and has to disappear all the same.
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
  // The other person takes "x" back between the two deletions, but neither device hears of it
  // until both are done.
  second?.undo()
  if (first) erase('\n2. two')(first)
  exchangeAll(devices)
  // Takes back only the last deletion, so "two" returns and "three" stays deleted. "four" then has
  // to be number 3.
  first?.undo()
  expect(first?.text()).toBe('1. one\n2. two\n3. four')
})

test('“Undo” brings back the whole marker of a line if somebody else has typed a space beside it', () => {
  const server = openServer('alpha\n- [ ] bravo')
  const devices = [1, 2].map(server.openDevice)
  const [first, second] = devices
  // This joins the lines to "alphabravo", and the other person's space is typed exactly where the
  // deleted part begins.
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
  // The deleted line comes back because somebody wrote in it, and " rolls" must not end up in that
  // line.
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

/**
 * The random values are picked by position, so adding or moving an entry gives other plans for the
 * same seed, and with them another share of flawed ones.
 */
const ACTIONS = [
  ...(['add', 'addLine', 'split', 'erase', 'format', 'undo', 'exchange'] as const),
  ...(['list', 'number', 'tick', 'moveUp', 'moveDown'] as const),
]

/**
 * `word` is only a number here, because the words that can be chosen depend on the text at that
 * step. If `maxLength` grows, `writeTogether` needs more letters for its added words.
 */
const anyPlan = fc.record({
  start: fc.constantFrom(
    'Aaaa Abbb Accc',
    '1. Aaaa\n2. Abbb\n3. Accc',
    '- [ ] Aaaa Abbb\n- [ ] Accc',
    '- [ ] Aaaa\n- [ ] Abbb\n- [ ] Accc\n- [ ] Addd\n- [ ] Ammm',
    '**Aaaa Abbb** Accc\n*Addd*',
  ),
  ids: fc.constantFrom([1, 2], [2, 1]),
  steps: fc.array(
    fc.record({
      who: fc.nat(1),
      does: fc.constantFrom(...ACTIONS),
      word: fc.nat(20),
      mark: fc.constantFrom(...MARKS),
    } as const),
    { minLength: 2, maxLength: 6 },
  ),
})

test('two people who write, format, move and undo lose no word, and hardly ever see markers or double a word', {
  timeout: 60_000 + Number(count) * 50,
}, async () => {
  let flawed = 0
  const isRight = fc.property(anyPlan, (plan) => {
    const { texts, words, removed } = writeTogether(plan)
    expect(new Set(texts).size).toBe(1)
    const lines = texts[0]?.split('\n') ?? []
    // Leaves out the marker at the start of each line, so that only what a reader sees as text is
    // compared. Anything other than text becomes "?", which the pattern below counts as a flaw.
    const shown = lines.flatMap((line) =>
      lettersOf(line).filter(({ from }) => lineStartOf(line).length <= from),
    )
    const letters = shown.map(({ node }) => (node.type === 'text' ? node.text : '?')).join('')
    const times = (word: string) => letters.replaceAll(' ', '').split(word).length - 1
    // A word may be missing if somebody has deleted one of its halves at any step, even if it was
    // restored later.
    const mayLack = (word: string) => [...removed].some((half) => word.includes(half))
    expect(words.filter((word) => times(word) === 0 && !mayLack(word))).toEqual([])
    const doubled = words.filter((word) => times(word) > 1)
    // Two copies are accepted, but counted as a flaw, if a line was moved or if both people have
    // undone something. In other plans, a doubled word fails at once.
    const mayDouble =
      plan.steps.some(({ does }) => does.startsWith('move')) ||
      [0, 1].every((one) => plan.steps.some(({ does, who }) => does === 'undo' && who === one))
    if (!mayDouble) expect(doubled).toEqual([])
    // Digits, stars or other signs among the letters mean that a marker has become visible.
    if (doubled.length > 0 || !/^[a-z ]*$/i.test(letters)) flawed++
  })
  await fc.assert(isRight, { numRuns: Number(count), seed: Number(seed) })
  // With 300 plans, up to 8 may be flawed, as 9 would reach 0.03. The values are strings if they
  // come from the environment, hence `Number`.
  expect(flawed / Number(count)).toBeLessThan(MAX_FLAWED)
})

type Plan = typeof anyPlan extends fc.Arbitrary<infer Value> ? Value : never

/**
 * Cuts where a split does: "Abbb" gives "Ab" and "bb".
 */
const halvesOf = (word: string) => [word.slice(0, 2), word.slice(2)]

/** Each word has a capital letter followed by three small ones. */
function writeTogether({ start, ids, steps }: Plan) {
  const server = openServer(start)
  const devices = ids.map(server.openDevice)
  const words = start.match(/[A-Z][a-z]{3}/g)?.map(String) ?? []
  const halved = new Set<string>()
  /** The halves of words that somebody has deleted, also by undoing something. */
  const removed = new Set<string>()
  for (const [index, { who, does, word, mark }] of steps.entries()) {
    const device = devices[who]
    // Comes before `before` is read, so that words which vanish through the other person's changes
    // aren't recorded as removed by this step.
    if (does === 'exchange') device?.exchange()
    const before = device?.text() ?? ''
    const visible = words.filter((one) => before.includes(one))
    // If no whole word is left, the remainder is `NaN`, nothing is chosen and the step is skipped.
    const chosen = visible[word % visible.length]
    if (does === 'undo') device?.undo()
    else if (device && chosen) {
      if (does === 'split') {
        press(chosen, 2, '\n')(device)
        halved.add(chosen)
      }
      if (does === 'format') format(chosen, mark)(device)
      if (does === 'list') format(chosen, 'list.checklist')(device)
      if (does === 'number') format(chosen, 'list.numbered')(device)
      if (does === 'tick') tickLine(chosen)(device)
      if (does === 'moveUp') move(chosen, 'MoveLineUp')(device)
      if (does === 'moveDown') move(chosen, 'MoveLineDown')(device)
      if (does === 'erase') erase(chosen)(device)
      if (does === 'add' || does === 'addLine') {
        // The index of the step makes each added word unique: step 0 adds "Nfff", step 5 "Nkkk".
        // There is one letter for each of the six possible steps.
        const added = `N${'fghijk'.charAt(index).repeat(3)}`
        press(chosen, 4, (does === 'add' ? ' ' : '\n') + added)(device)
        words.push(added)
      }
    }
    // Compares halves instead of words, because a split word is no longer found as a whole
    // although nothing was deleted.
    for (const half of words.flatMap(halvesOf)) {
      if (before.includes(half) && !device?.text().includes(half)) removed.add(half)
    }
  }
  exchangeAll(devices)
  return {
    texts: [server.text(), ...devices.map(({ text }) => text())],
    // The halves of a word can be in lines that are moved apart.
    words: words.flatMap((word) => (halved.has(word) ? halvesOf(word) : [word])),
    removed,
  }
}

/**
 * Several texts look like a tick, a list marker or the lines at the start, since these are what a
 * repair could mistake for its own leftovers.
 */
const anyChange = fc.record({
  who: fc.nat(1),
  does: fc.constantFrom(
    'write',
    'addLine',
    'replace',
    'erase',
    'moveUp',
    'moveDown',
    'undo',
    'redo',
    'exchange',
  ),
  from: fc.nat(25),
  length: fc.integer({ min: 1, max: 8 }),
  text: fc.constantFrom('x', ' x ', 'Milk', '2 eggs', 'eggs 2', '- ', '2. '),
})

test('no repair deletes letters that somebody has typed, even if they look like a tick or another line', {
  timeout: 60_000 + Number(count) * 50,
}, async () => {
  const start = fc.constantFrom(
    'Milk\nMilk\n2 eggs\n2 eggs',
    '1. tea\n2. eggs\n3. Milk',
    '- Milk\n- 2 eggs\n- 3 eggs',
  )
  const keepsLetters = fc.property(
    start,
    fc.array(anyChange, { maxLength: 7 }),
    (start, changes) => {
      const server = openServer(start)
      const devices = [1, 2].map(server.openDevice)
      const countIn = (text: string, letter: string) => text.toLowerCase().split(letter).length - 1
      // `least` is how often a letter has to be in the merged text at the end. Digits and dashes
      // aren't counted, because numbers and markers of a list can change without anybody typing
      // them.
      const letters = [...'milkegstax'].map((letter) => ({ letter, least: countIn(start, letter) }))
      for (const { who, does, from, length, text } of changes) {
        const device = devices[who]
        if (!device) continue
        if (does === 'exchange') device.exchange()
        const before = device.text()
        // Can be empty if `from` is behind the end of the text, and the step is then skipped. It
        // can also contain a line break.
        const chosen = before.slice(from, from + length)
        if (does === 'undo') device.undo()
        else if (does === 'redo') device.redo()
        else if (chosen && does !== 'exchange') {
          // The same words count once if both write them in place of deleted ones.
          const words = who === 0 ? text : text.toUpperCase()
          if (does === 'write') press(chosen, 1, words)(device)
          if (does === 'addLine') press(chosen, 1, `\n${text}`)(device)
          if (does === 'replace') correct(chosen, words)(device)
          if (does === 'erase') erase(chosen)(device)
          if (does === 'moveUp') move(chosen, 'MoveLineUp')(device)
          if (does === 'moveDown') move(chosen, 'MoveLineDown')(device)
        }
        // Adds what this step changed on this device, which is less than zero for a deletion. If
        // both delete the same "Milk", it is subtracted twice although only one is gone, so the
        // merged text may have more letters than `least`, but not fewer.
        for (const one of letters)
          one.least += countIn(device.text(), one.letter) - countIn(before, one.letter)
      }
      exchangeAll(devices)
      const merged = server.text()
      expect(letters.filter(({ letter, least }) => countIn(merged, letter) < least)).toEqual([])
    },
  )
  await fc.assert(keepsLetters, { numRuns: Number(count), seed: Number(seed) })
})
