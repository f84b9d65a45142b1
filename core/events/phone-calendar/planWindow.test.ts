import { expect, test } from 'vitest'
import { type LinkPlan, type PhoneEventPlan, planWindow } from './planWindow'

const fieldsOf = (day: number, name = 'Choir', hour = 9) => ({
  name,
  allDay: false,
  startsAt: new Date(Date.UTC(2024, 4, day, hour)).toISOString(),
  endsAt: new Date(Date.UTC(2024, 4, day, hour + 1)).toISOString(),
})
const link = (id: string, fields: ReturnType<typeof fieldsOf>, changes = {}): LinkPlan => ({
  linkId: `link ${id}`,
  externalId: id,
  isPending: id.startsWith('pending'),
  calendarId: 'home',
  seriesId: null,
  base: fields,
  libraryFields: fields,
  readOnly: false,
  libraryUpdatedAt: null,
  fendlesDelete: null,
  libraryDeletedAt: null,
  ...changes,
})
const phone = (
  externalId: string,
  fields: ReturnType<typeof fieldsOf>,
  changes = {},
): PhoneEventPlan => ({
  externalId,
  calendarId: 'home',
  seriesId: null,
  fields,
  modifiedAt: null,
  linkId: null,
  ...changes,
})

test('finds out which calendar links and phone events to compare, create or delete', () => {
  const deleted = { libraryDeletedAt: '2024-05-01T00:00:00Z' }
  const links = [
    link('same', fieldsOf(1)),
    link('moved', fieldsOf(2)),
    link('restored', fieldsOf(3), { fendlesDelete: 'keep_there' }),
    link('kept', fieldsOf(4), { ...deleted, fendlesDelete: 'keep_there' }),
    link('deleted', fieldsOf(5), { ...deleted, fendlesDelete: 'delete_there' }),
    link('vanished', fieldsOf(6)),
    link('pending new', fieldsOf(7), { base: null }),
    link('pending sent', fieldsOf(8), { base: null }),
    link('old key', fieldsOf(9)),
    link('pending made', fieldsOf(10)),
    link('moved to work', fieldsOf(11)),
  ]
  const phoneEvents = [
    phone('same', fieldsOf(1)),
    phone('moved', fieldsOf(12)),
    phone('restored', fieldsOf(3)),
    phone('kept', fieldsOf(4)),
    phone('deleted', fieldsOf(5)),
    phone('sent', fieldsOf(8)),
    phone('new key', fieldsOf(9)),
    phone('unknown', fieldsOf(6, 'Band')),
    phone('renamed since', fieldsOf(13, 'Band'), { linkId: 'link pending made' }),
    phone('made anew', fieldsOf(11), { calendarId: 'work' }),
  ]
  const result = planWindow(links, phoneEvents)
  expect(
    result.pairs.map((pair) => [
      pair.link.externalId,
      pair.phoneEvent.externalId,
      Object.keys(pair.changesForLibrary),
    ]),
  ).toEqual([
    ['moved', 'moved', ['startsAt', 'endsAt']],
    ['restored', 'restored', []],
    ['pending sent', 'sent', []],
    ['old key', 'new key', []],
    ['pending made', 'renamed since', ['name', 'startsAt', 'endsAt']],
    ['moved to work', 'made anew', []],
  ])
  expect(result.toDelete.map(({ phoneEvent }) => phoneEvent.externalId)).toEqual(['deleted'])
  expect(result.toCreate.map(({ externalId }) => externalId)).toEqual(['pending new'])
  expect(result.vanished.map(({ externalId }) => externalId)).toEqual(['vanished'])
  expect(result.unknown.map(({ externalId }) => externalId)).toEqual(['unknown'])
})

const TUESDAYS = [7, 14, 21, 28]
const oldLinks = TUESDAYS.map((day) => link(`old ${day}`, fieldsOf(day), { seriesId: 'choir' }))

test.each([
  ['the same id', 'choir'],
  ['a new id', 'choir 2'],
])(
  'recognizes the events of a series that was moved in the phone’s calendar and has %s',
  (_case, seriesId) => {
    const fresh = TUESDAYS.map((day) =>
      phone(`new ${day}`, fieldsOf(day + 1, 'Choir', 10), { seriesId }),
    )
    const { pairs, vanished, unknown } = planWindow(oldLinks, fresh)
    expect(pairs.map((pair) => [pair.link.externalId, pair.phoneEvent.externalId])).toEqual(
      TUESDAYS.map((day) => [`old ${day}`, `new ${day}`]),
    )
    expect([...vanished, ...unknown]).toEqual([])
  },
)

test('doesn’t match a series that could have moved in either direction', () => {
  const fresh = TUESDAYS.flatMap((day) =>
    [day - 1, day + 1].map((to) => phone(`new ${to}`, fieldsOf(to), { seriesId: 'choir' })),
  )
  const { pairs, vanished } = planWindow(oldLinks, fresh)
  expect(pairs).toEqual([])
  expect(vanished).toEqual(oldLinks)
})
