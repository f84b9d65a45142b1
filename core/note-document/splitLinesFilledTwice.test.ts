import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { editText } from './editText'
import { splitLinesFilledTwice } from './splitLinesFilledTwice'
import { SERVER_CLIENT_IDS } from './writerIds'

/** The random test below tries the same few cases each time. Use `FENDLES_SPLITS=50000` to look for rare faults. */
const { FENDLES_SPLITS: count = 200, FENDLES_SPLITS_SEED: seed = 1 } = process.env

/** A note on a server. Devices send what they wrote, and receive the answer later. */
function openServer(text: string) {
  const server = new Y.Doc()
  const body = server.getText('body')
  body.insert(0, text)
  server.clientID = SERVER_CLIENT_IDS.split

  function receive(update: Uint8Array): void {
    const before = Y.decodeStateVector(Y.encodeStateVector(server))
    Y.applyUpdate(server, update)
    for (const { from, insert } of splitLinesFilledTwice(server, before).toReversed()) {
      body.insert(from, insert)
    }
  }

  function openDevice(writerId: number) {
    const document = new Y.Doc()
    document.clientID = writerId
    const words = document.getText('body')
    const start = Y.encodeStateAsUpdate(server)
    Y.applyUpdate(document, start)
    return {
      text: () => words.toString(),
      replace: (from: number, to: number, insert: string) =>
        editText(words, [{ from, to, insert }]),
      /** Returns the function that applies the answer. */
      send() {
        receive(Y.encodeStateAsUpdate(document))
        const answer = Y.encodeStateAsUpdate(server)
        return () => Y.applyUpdate(document, answer)
      },
    }
  }

  return { text: () => body.toString(), openDevice }
}

/**
 * The text on the server after two devices, unaware of each other, each replaced an `old` text. If `old` is empty, the
 * device adds its text at the end of the note.
 */
function merged(start: string, written: readonly (readonly [old: string, text: string])[]): string {
  const server = openServer(start)
  const devices = written.map(([old, text], index) => {
    const device = server.openDevice(index + 1)
    const from = old ? start.indexOf(old) : start.length
    device.replace(from, from + old.length, text)
    return device
  })
  for (const device of devices) device.send()
  return server.text()
}

test.each([
  ['an empty checkbox', '- [ ] ', ['', 'tea'], ['', '🍞'], '- [ ] tea\n- [ ] 🍞'],
  ['an empty numbered line', '1. ', ['', 'tea'], ['', 'bread'], '1. tea\n2. bread'],
  ['an empty quote', '> ', ['', 'tea\n> milk'], ['', 'bread'], '> tea\n> milk\n> bread'],
  ['an empty note', '', ['', '- [ ] tea'], ['', 'bread'], '- [ ] tea\nbread'],
  ['a line with words', '- [ ] milk', ['', ', two'], ['', ', cold'], '- [ ] milk, two, cold'],
  [
    'a line, even if one of them replaces its words',
    '- [ ] milk',
    ['milk', 'tofu'],
    ['', ', two'],
    '- [ ] tofu, two',
  ],
] as const)('keeps both texts if two people write in %s', (_line, start, first, second, text) => {
  expect(merged(start, [first, second])).toBe(text)
})

test('gives three people a line each, and doesn’t split joined lines again', () => {
  const server = openServer('- ')
  const devices = [3, 1, 2].map((id) => server.openDevice(id))
  for (const [index, device] of devices.entries()) device.replace(2, 2, `${index}`)
  for (const device of devices) device.send()()
  expect(server.text()).toBe('- 1\n- 2\n- 0')
  const [first] = devices
  first?.send()()
  first?.replace(3, 6, '')
  for (const device of devices) device.send()()
  expect(server.text()).toBe('- 12\n- 0')
})

const anyPlan = fc.record({
  start: fc.constantFrom('|', '1\n- [ ] |', '1\n- [ ] |\n- [ ] 2', '1\n|\n2', '> |'),
  writerIds: fc.uniqueArray(fc.integer({ min: 1, max: 2 ** 30 - 1 }), {
    minLength: 2,
    maxLength: 2,
  }),
  steps: fc.array(
    fc.record({
      who: fc.nat(1),
      does: fc.constantFrom('type', 'type', 'type', 'mistype', 'beginLine', 'send', 'receive'),
    } as const),
    { minLength: 4, maxLength: 40 },
  ),
})

test('keeps each person’s lines whole if two people write at the same time', {
  timeout: 60_000 + Number(count) * 10,
}, async () => {
  const isRight = fc.property(anyPlan, (plan) => {
    const { texts, lines, haveSharedLine, haveBegunLines } = writeTogether(plan)
    expect(new Set(texts).size).toBe(1)
    const found = texts[0]?.split('\n').map((line) => line.replace(/[^a-z]/gi, '')) ?? []
    // If both write in a line and one of them adds a line break, a word can end up on both sides of it.
    if (haveSharedLine && haveBegunLines) return
    const isThere = (line: string) =>
      haveSharedLine
        ? found.some((one) => [...line].every((letter) => one.includes(letter)))
        : found.includes(line)
    expect([found, lines.filter((line) => !isThere(line))]).toEqual([found, []])
  })
  await fc.assert(isRight, { numRuns: Number(count), seed: Number(seed) })
})

type Plan = typeof anyPlan extends fc.Arbitrary<infer Value> ? Value : never

/** Two people type the letters of the alphabet at "|", one in small and one in capital letters. */
function writeTogether({ start, writerIds, steps }: Plan) {
  const place = start.indexOf('|')
  const marker = start.slice(start.lastIndexOf('\n', place) + 1, place)
  const server = openServer(start.replace('|', ''))
  const people = writerIds.map((id, index) => ({
    device: server.openDevice(id),
    letters: [...'abcdefghijklmnopqrstuvwxyz'].map((letter) =>
      index === 0 ? letter : letter.toUpperCase(),
    ),
    lines: [''],
    receive: () => {},
  }))
  /** Whether somebody began to write in a line that already showed the other person's words. */
  let haveSharedLine = false

  function caretOf({ device, lines }: (typeof people)[number]): number {
    const text = device.text()
    const [above, line] = [lines.at(-2), lines.at(-1)]
    if (line) return text.indexOf(line.slice(-1)) + 1
    const from = above ? text.indexOf('\n', text.indexOf(above.slice(-1))) + 1 : place
    const lineEnd = text.indexOf('\n', from)
    const end = lineEnd === -1 ? text.length : lineEnd
    haveSharedLine ||= /[a-z]/i.test(text.slice(from, end))
    return end
  }

  for (const { who, does } of steps) {
    const person = people[who]
    if (!person) continue
    const { device, letters, lines } = person
    const line = lines.at(-1) ?? ''
    if (does === 'send') {
      person.receive()
      person.receive = device.send()
    } else if (does === 'receive') person.receive()
    else if (does !== 'beginLine') {
      const at = caretOf(person)
      if (does === 'mistype') device.replace(at, at, '?')
      if (does === 'mistype') device.replace(at, at + 1, '')
      const letter = letters.shift() ?? ''
      device.replace(at, at, letter)
      lines.splice(-1, 1, line + letter)
    } else if (line) {
      const at = caretOf(person)
      device.replace(at, at, `\n${marker}`)
      lines.push('')
    }
  }
  for (const { device } of [...people, ...people]) device.send()()
  return {
    texts: [server.text(), ...people.map(({ device }) => device.text())],
    lines: people.flatMap(({ lines }) => lines).filter((line) => line !== ''),
    haveSharedLine,
    haveBegunLines: people.some(({ lines }) => lines.length > 1),
  }
}
