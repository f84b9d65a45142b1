import { MOMENT, testNote, testPage, testThing } from '@fendles/app/parts/things/testThing'
import { expect, test } from 'vitest'
import { isWideEnough, websiteModel } from './websiteModel'

const modelOf = (attributes: object, overrides = {}, notes = [testNote('a')]) =>
  websiteModel(testPage(testThing('website', { ...attributes }, overrides), { notes }), MOMENT)

test.each<[string, object, object, object]>([
  [
    'a general name like “Home” is replaced by the name of the site',
    { url: 'https://fungi.example/', siteName: 'Fungi', description: 'A field guide' },
    { name: 'Home' },
    { name: 'Fungi', byline: 'fungi.example · A field guide', link: 'https://fungi.example/' },
  ],
  [
    'a name that a person gave stays',
    { siteName: 'X' },
    { name: 'Home', nameStatus: 'corrected' },
    { name: 'Home' },
  ],
  [
    'an icon isn’t shown large',
    { imageUrl: ' /i.png ', iconUrl: '/i.png' },
    {},
    { picture: null, iconUrl: '/i.png' },
  ],
  [
    'a large picture is shown',
    { imageUrl: '/p.jpg', imageWidth: 600 },
    {},
    { picture: { url: '/p.jpg', width: 600 } },
  ],
  ['a visit at an unknown time has no date', {}, { state: 'visited' }, { visited: 'Visited' }],
  [
    'a visit is shown with its date',
    {},
    { state: 'visited', stateAt: '2026-03-01T08:00:00Z' },
    { visited: 'Visited 1 Mar' },
  ],
  ['an address that runs a script is no link', { url: 'javascript:alert(1)' }, {}, { link: null }],
  [
    'the footer says when the web page was last read, not when its picture was',
    { url: 'https://a.example' },
    {
      attributeMeta: {
        url: { source: 'source_page', fetchedAt: '2026-02-03T10:00:00Z' },
        siteName: { source: 'source_page', fetchedAt: 'never' },
        imageWidth: { source: 'source_page', fetchedAt: '2026-02-20T10:00:00Z' },
        description: { source: 'user', fetchedAt: '2026-02-21T10:00:00Z' },
      },
    },
    { footer: 'Saved 1 Mar · a.example · read 3 Feb' },
  ],
])('on the page of a website, %s', (_, attributes, given, model) => {
  expect(modelOf(attributes, given)).toMatchObject(model)
})

test('only shows pictures that are wide enough for their box', () => {
  const widths = [600, 200, 0]
  expect(widths.filter((width) => isWideEnough(width, 345))).toEqual([600])
})
