import type { AnyFendle } from '@fendles/client/reads/sharing/everyFendle'
import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { type AccountId, type FendleId, idFrom } from '@fendles/core/ids/recordId'
import type { SharingPerson } from '@fendles/core/sharing/people'
import type { SharingRole } from '@fendles/core/wire/sharing'
import { expect, test } from 'vitest'
import { moveTargets } from './moveTargets'

const [nora, elias, mia] = ['nora', 'elias', 'mia'].map((id) => idFrom<AccountId>(id)) as [
  AccountId,
  AccountId,
  AccountId,
]

/** Nora shares her house with Elias, and the garden in it also with Mia. */
const parentIds = { house: null, attic: 'house', garden: 'house', beds: 'garden', work: null }
const [house, garden] = [idFrom<FendleId>('house'), idFrom<FendleId>('garden')]
const people = new Map<FendleId, SharingPerson[]>([
  [house, [person(nora, 'owner'), person(elias, 'editor')]],
  [garden, [person(nora, 'owner'), person(mia, 'editor')]],
])

const onGarden = { people, from: garden, current: [garden] }

function person(userId: AccountId, role: SharingRole): SharingPerson {
  return { userId, role, name: userId }
}

function treeOf(me: AccountId, readOnly: string[] = []) {
  const isOwn = me === nora
  return buildFendleTree(
    Object.entries(parentIds).map(
      ([id, parentId]): AnyFendle => ({
        id: idFrom(id),
        name: id,
        parentId: parentId === null ? null : idFrom(parentId),
        description: null,
        color: null,
        icon: null,
        sortOrder: 0,
        pinnedAt: null,
        ownerId: isOwn ? null : nora,
        role: isOwn ? null : readOnly.includes(id) ? 'reader' : 'editor',
      }),
    ),
  )
}

test.each([
  ['Elias’ note, moved by Nora', { me: nora, writer: elias }, 'house attic beds'],
  ['Mia’s note, moved by Nora', { me: nora, writer: mia }, 'beds'],
  ['Nora’s note, moved by Elias', { me: elias, writer: nora }, 'house attic beds'],
  ['Tom’s note, moved by Nora after he left', { me: nora, writer: idFrom<AccountId>('tom') }, ''],
])('for %s, offers only fendles that both of them can see', (_whose, who, expected) => {
  const targets = moveTargets({ ...onGarden, tree: treeOf(who.me), ...who })
  expect(targets.map(({ id }) => id).join(' ')).toBe(expected)
})

test('never moves a note to where more people would see it', () => {
  const who = { me: nora, writer: elias }
  const onHouse = { people, from: house, current: [house] }
  const targets = moveTargets({ ...onHouse, tree: treeOf(nora), ...who })
  expect(targets.map(({ id }) => id)).toEqual(['attic'])
})

test('never moves a note to a read-only fendle, or to one that it is already on', () => {
  const tree = treeOf(elias, ['attic'])
  const who = { me: elias, writer: nora }
  const targets = moveTargets({ ...onGarden, current: [garden, house], tree, ...who })
  expect(targets.map(({ id }) => id)).toEqual(['beds'])
})
