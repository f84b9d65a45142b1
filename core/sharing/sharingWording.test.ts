import { expect, test } from 'vitest'
import { type AccountId, type FendleId, idFrom } from '../ids/recordId'
import type { Share } from '../wire/sharing'
import { accessWording } from './accessWording'
import { changesWording } from './changesWording'
import { changeTimeWording } from './changeTimeWording'
import { describePresence } from './describePresence'
import { keptNotesLine, leaveFendleQuestion, lostFendleNotice } from './endedSharing'
import { fendleContentsLine, sharingIsBackLine, stopSharingQuestion } from './fendleSharing'
import { dedupePeople, personRows, type SharingPerson, viewersThroughParent } from './people'
import { namesOfShareRows, peopleWithAccess, sharedByMeWording, shareRows } from './shareRows'
import { fendleSharingLine, noteSharingLine } from './sharingLine'
import { firstNameOf, namesWording } from './sharingWording'

const id = idFrom<AccountId>
const person = (name: string | null, role: SharingPerson['role'] = 'editor'): SharingPerson => ({
  userId: id(name ?? 'nameless'),
  name,
  role,
})
const marta = person('Marta Weiss', 'owner')
const [tom, ida] = [person('Tom'), person('Ida', 'reader')]

test.each([
  [undefined, 'Someone'],
  ['  ', 'Someone'],
  [' Ada\u00a0Lovelace', 'Ada'],
])('the first name of %j is %s', (name, first) => {
  expect(firstNameOf(name)).toBe(first)
})

test.each([
  [[], ''],
  [['A'], 'A'],
  [['A', 'B'], 'A and B'],
  [['A', 'B', 'C'], 'A, B and C'],
  [['A', 'B', 'C', 'D', 'E'], 'A, B and 3 others'],
])('lists the names %j as %j', (names, words) => {
  expect(namesWording(names)).toBe(words)
})

test.each([
  ['the owner', marta.userId, 'Shared with Tom and Ida', 'Shared with Tom and Ida'],
  [
    'an editor',
    tom.userId,
    'Marta’s note',
    'Marta’s fendle. Anything you add here, Marta and Ida see.',
  ],
  ['a reader', ida.userId, 'Marta’s note', 'Marta’s fendle. You can read it.'],
  ['somebody who is signed out', null, undefined, undefined],
])('chooses the sharing line for %s', (_who, me, ofNote, ofFendle) => {
  const people = [marta, tom, ida]
  expect(noteSharingLine(people, me)?.words).toBe(ofNote)
  expect(fendleSharingLine(people, me)?.words).toBe(ofFendle)
})

test('names only the owner if there are no other members, and shows nothing for a private note', () => {
  const line = fendleSharingLine([marta, tom], tom.userId)
  expect(line?.words).toBe('Marta’s fendle. Anything you add here, Marta sees.')
  expect(noteSharingLine([marta], marta.userId)).toBeNull()
})

test('lists each person once with their highest role, owner first', () => {
  const directly = { byId: null, byName: null }
  const byHouse = { byId: idFrom<FendleId>('house'), byName: 'House' }
  const people = dedupePeople([
    { ...tom, role: 'reader', ...directly },
    { ...tom, ...byHouse },
    { ...marta, name: null, ...byHouse },
    { ...marta, ...directly },
  ])
  const rows = personRows(people, tom.userId)
  expect(rows.map(({ name, role, accessSource }) => `${name}: ${role}, ${accessSource}`)).toEqual([
    'Marta Weiss: owner, null',
    'You: can edit, by House',
  ])
})

const share = (state: Share['state'], name: string | null = null): Share => ({
  id: state,
  revision: 1,
  state,
  role: 'editor',
  invitedEmail: 'ada@example.test',
  acceptedUserId: null,
  person: name === null ? null : { name, pictureUrl: null },
})

test('lists the people who were invited, and how they answered', () => {
  const shares = [share('active', 'Ada King'), share('invited'), share('declined'), share('left')]
  const rows = shareRows([...shares, share('removed')])
  expect(rows.map(({ name, sub }) => `${name}: ${sub}`)).toEqual([
    'Ada King: ada@example.test',
    'ada@example.test: Waiting for them to say yes',
    'ada@example.test: They said no',
    'ada@example.test: They left',
  ])
  expect(namesOfShareRows(rows.slice(0, 2))).toEqual(['Ada', 'ada@example.test'])
})

test('also lists people with access through a parent fendle, who keep it when sharing stops', () => {
  const ada = { userId: idFrom<AccountId>('ada'), name: 'Ada King' }
  const byHouse = { byId: idFrom<FendleId>('house'), byName: 'House', role: 'editor' } as const
  const above = viewersThroughParent([
    { ...ada, ...byHouse },
    { ...tom, ...byHouse, name: 'Tom' },
    { ...marta, ...byHouse, role: 'owner' },
  ])
  const adasShare = {
    ...share('active', 'Ada King'),
    acceptedUserId: ada.userId,
    role: 'reader',
  } as const
  const all = peopleWithAccess(shareRows([adasShare, share('left')]), above)
  expect(all.map(({ name, role, sub }) => [name, role, sub])).toEqual([
    ['Ada King', 'editor', 'ada@example.test · by House'],
    ['ada@example.test', null, 'They left'],
    ['Tom', 'editor', 'by House'],
  ])
  const stop = { fendle: 'Garden', names: [], staying: above, added: 0 }
  expect(stopSharingQuestion(stop).body).toBe('Ada and Tom still have it by House.')
})

test.each([
  ['Nobody', [share('declined')]],
  [
    'Ada and Bo, and 1 waiting to say yes',
    [share('active', 'Ada King'), share('active', 'Bo Li'), share('invited')],
  ],
  ['2 waiting to say yes', [share('invited'), share('invited')]],
])('sums up who something is shared with: "%s"', (words, shares) => {
  expect(sharedByMeWording(shares)).toBe(words)
})

test.each([
  [0, 0, 'No notes yet. Any you add to it later are shared.'],
  [1234, 0, '1,234 notes, archived ones too, and any you add to it later.'],
  [
    1,
    1,
    '1 note on this fendle and the 1 fendle inside it, archived ones too, and any you add later.',
  ],
])(
  'describes a shared fendle with %s notes and %s nested fendles',
  (noteCount, subFendleCount, words) => {
    expect(fendleContentsLine({ noteCount, subFendleCount })).toBe(words)
  },
)

test('explains what people lose or keep when sharing ends', () => {
  const lost = { owner: 'Marta Weiss', fendle: 'Garden', notes: 2, notesThen: 2 }
  expect(lostFendleNotice({ ...lost, reason: 'removed' })).toEqual({
    words: 'Marta removed you from Garden. Your 2 notes are still on it.',
    takeOffLabel: 'Take them off',
  })
  expect(lostFendleNotice({ ...lost, reason: 'stopped', notes: 0, notesThen: 1 })).toEqual({
    words: 'Marta stopped sharing Garden with you. Your 1 note is in your library.',
    takeOffLabel: null,
  })
  expect(lostFendleNotice({ ...lost, reason: 'deleted', notes: 0 }).words).toBe(
    'Marta deleted the fendle Garden. Your 2 notes are in your library.',
  )
  expect(keptNotesLine({ ...lost, others: ['Marta', 'Tom'], notes: 1 }).words).toBe(
    'On Marta’s fendle Garden. Marta and Tom can see it.',
  )
  const stop = stopSharingQuestion({ fendle: null, names: ['Tom'], staying: [], added: 3 })
  expect([stop.title, stop.body]).toEqual([
    'Stop sharing this fendle?',
    'Tom loses it. The 3 notes they added leave the fendle.',
  ])
  expect(leaveFendleQuestion({ ...lost, stillIn: null }).choices.map(({ id }) => id)).toEqual([
    'keep',
    'take',
  ])
})

test('says which notes are back after “Stop sharing” is undone', () => {
  const none = { restored: 0, kept: 0, deleted: 0, writerNotBack: 0, fendleGone: 0 }
  expect(sharingIsBackLine('Tom', { ...none, restored: 2, deleted: 1 })).toBe(
    'Sharing with Tom is back, with their 2 notes. 1 note was deleted.',
  )
})

test.each<[string, { lines?: number; removedLines?: number; title?: true }]>([
  ['Tom changed 1 line · 14:05', { lines: 1 }],
  ['Tom changed 2 lines, 1 removed · 14:05', { lines: 2, removedLines: 1 }],
  ['Tom removed 2 lines · 14:05', { removedLines: 2 }],
  ['Tom changed the title · 14:05', { title: true }],
  ['Tom changed the title and 1 line · 14:05', { title: true, lines: 1 }],
  ['Tom changed the title, 1 line removed · 14:05', { title: true, removedLines: 1 }],
])('describes changes by others as %j', (words, { lines = 0, removedLines = 0, title }) => {
  const changed = Array.from({ length: lines }, (_, line) => ({
    line,
    isNew: false,
    by: [id('t')],
  }))
  const removedBy = removedLines > 0 ? [id('t')] : []
  const names = new Map([[id('t'), 'Tom Berg']])
  const titleBy = title ? [id('t')] : []
  const marks = { lines: changed, removedLines, removedBy, titleBy }
  expect(changesWording(marks, { names, time: '14:05' })).toBe(words)
})

test('says nothing if others changed nothing', () => {
  const marks = { lines: [], removedLines: 0, removedBy: [], titleBy: [] }
  expect(changesWording(marks, { names: new Map(), time: '14:05' })).toBeNull()
})

test('lists each person in an open note only once, and always shows those who are typing', () => {
  const names = ['Ada', 'Bo', 'Cy', 'Di', 'Ed']
  const present = names.map((name) => ({ userId: id(name), name, isTyping: name === 'Ed' }))
  const twice = { userId: id('Ada'), name: '', isTyping: false }
  const mine = { userId: id('me'), name: 'Me', isTyping: true }
  const presence = describePresence([mine, ...present, twice], { people: [], me: id('me') })
  expect(presence?.shown.map(({ person }) => person.name)).toEqual(['Ada', 'Bo', 'Ed'])
  expect(presence?.more).toBe(2)
  expect(presence?.spokenLabel).toBe('Ada, Bo, Cy, Di and Ed are in this note. Ed is typing')
  expect(describePresence([mine], { people: [], me: id('me') })).toBeNull()
})

test.each([
  ['2026-03-04T12:00:30Z', 'now'],
  ['2026-03-04T09:05:00Z', '09:05'],
  ['2026-03-03T09:05:00Z', 'Tue 09:05'],
  ['2026-01-20T09:05:00Z', '20 Jan'],
])('on 4 March at noon, shows a change at %s as "%s"', (changedAt, words) => {
  expect(changeTimeWording(changedAt, new Date('2026-03-04T12:00:00Z'), 'UTC')).toBe(words)
})

test.each([
  ['Tom can now see this note.', { gained: [{ name: 'Tom', notes: 1 }] }, false],
  [
    'Tom can now see 3 notes. Ida can now see 1 note. Bo can no longer see 2 notes.',
    {
      gained: [
        { name: 'Ida', notes: 1 },
        { name: 'Tom', notes: 3 },
      ],
      lost: [{ name: 'Bo', notes: 2 }],
    },
    false,
  ],
  [
    'Tom will no longer see this fendle when you’re back online.',
    { lostFendle: { names: ['Tom Li'], added: 0 } },
    true,
  ],
])('describes changed access as %j', (words, change, isOffline) => {
  expect(accessWording(change, { isOffline })).toBe(words)
})

test('says nothing if nobody gained or lost access', () => {
  expect(accessWording({}, { isOffline: false })).toBeNull()
})
