import * as fc from 'fast-check'
import { expect, test } from 'vitest'
import * as Y from 'yjs'
import { insertText } from './insertText'

const DEVICES = [0, 1, 2]
const step = fc.record({
  device: fc.constantFrom(...DEVICES),
  /** Where to write, as a share of the text. */
  place: fc.double({ min: 0, max: 1, noNaN: true }),
  work: fc.oneof(
    fc.constantFrom('a', ' b', '\n', '\nc', '\n- ', '- ', '1. ', '**'),
    fc.constantFrom('delete' as const, 'receive' as const),
  ),
})

/** `insertText` chooses the place by itself, instead of leaving that to Yjs. */
test('text is inserted where it should be, and all devices end with the same text', () =>
  fc.assert(
    fc.property(fc.array(step, { maxLength: 16 }), (steps) => {
      const documents = DEVICES.map((device) => {
        const document = new Y.Doc()
        document.clientID = device + 1
        return document
      })
      const receive = (document: Y.Doc) => {
        for (const other of documents) {
          Y.applyUpdate(document, Y.encodeStateAsUpdate(other, Y.encodeStateVector(document)))
        }
      }
      for (const { device, place, work } of steps) {
        const document = documents[device] ?? new Y.Doc()
        const text = document.getText('body')
        const before = text.toString()
        const at = Math.round(place * before.length)
        if (work === 'receive') receive(document)
        else if (work === 'delete') text.delete(at, Math.min(2, before.length - at))
        else {
          insertText(text, at, work)
          expect(text.toString()).toBe(before.slice(0, at) + work + before.slice(at))
        }
      }
      for (const document of documents) receive(document)
      const [first, ...others] = documents.map((document) => document.getText('body').toString())
      for (const text of others) expect(text).toBe(first)
    }),
    { seed: 1, numRuns: 500 },
  ))
