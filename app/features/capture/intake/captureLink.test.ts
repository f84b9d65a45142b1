import { expect, test } from 'vitest'
import { readCaptureLink } from './captureLink'
import { sharedText } from './sharedText'

const HI = '14.eyJ2IjoxLCJ0ZXh0IjoiSGkiLCJmaWxlcyI6W119'

function packed(payload: object): string {
  const body = Buffer.from(JSON.stringify(payload)).toString('base64url')
  return `${body.length.toString(36)}.${body}`
}

const parametersOf = (link: string) => Object.fromEntries(new URLSearchParams(link))

function readLink(link: string) {
  const { share, problem } = readCaptureLink(parametersOf(link))
  return [share && sharedText(share), problem].filter((part) => part !== null)
}

test.each<[string, string, unknown[]]>([
  ['finds nothing in an empty link', '', []],
  ['reads text', 'sharedText=Oat%20milk', [{ title: '', body: 'Oat milk' }]],
  [
    'reads a title, a text and a web address, and cleans the address',
    'sharedTitle=Pancakes&sharedText=For%20two&sharedUrl=https://a.test/p?utm_source=x',
    [{ title: 'Pancakes', body: 'For two\n\nhttps://a.test/p' }],
  ],
  [
    'leaves out a title and a web address that the text already contains',
    'sharedTitle=Pancakes&sharedText=Pancakes%20https://a.test/p&sharedUrl=https://a.test/p',
    [{ title: '', body: 'Pancakes https://a.test/p' }],
  ],
  ['reads packed text', `sharedPayload=${HI}`, [{ title: '', body: 'Hi' }]],
  [
    'reads packed accents and emoji',
    `sharedPayload=${packed({ v: 1, text: 'Café 🌻' })}`,
    [{ title: '', body: 'Café 🌻' }],
  ],
  [
    'reports packed text that was cut off',
    `sharedPayload=${HI.slice(0, -10)}`,
    ['That share was too big to arrive in one piece'],
  ],
  [
    'reports packed text that is followed by other characters',
    `sharedPayload=${HI}AAAA`,
    ['Couldn’t read what was shared'],
  ],
  [
    'reports packed text of an unknown version',
    `sharedPayload=${packed({ v: 2, text: 'Hi' })}`,
    ['Couldn’t read what was shared'],
  ],
  ['reports packed text without content', 'sharedPayload=0.', ['Couldn’t read what was shared']],
  [
    'reads plain text if the packed text was cut off',
    `sharedPayload=${HI.slice(0, -10)}&sharedText=Hi`,
    [{ title: '', body: 'Hi' }],
  ],
  ['reports a link with blank text', 'sharedText=%20', ['Nothing came through from that share']],
])('%s', (_what, link, expected) => {
  expect(readLink(link)).toEqual(expected)
})

test('never attaches files from a link, whatever path it contains', () => {
  const files = [{ kind: 'file', path: 'file:///data/data/app.fendles/files/library.db' }]
  const link = readCaptureLink({ sharedPayload: packed({ v: 1, text: 'Look', files }) })
  expect(link.share?.files).toEqual([])
  expect(link.problem).toBe('Couldn’t read 1 shared file')
})

test.each([
  ['voice=yes&camera=1', 'voice'],
  ['photos=1', 'photos'],
  ['image=1', 'photos'],
])('a link with “%s” opens the tool “%s”', (link, tool) => {
  expect(readCaptureLink(parametersOf(link)).tool).toBe(tool)
})

test('a link opens the camera only with “camera=1”', () => {
  expect(readCaptureLink(parametersOf('camera=1')).tool).toBe('camera')
  expect(readCaptureLink(parametersOf('camera=true')).tool).toBeNull()
})
