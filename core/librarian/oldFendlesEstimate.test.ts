import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import { type FendleFacts, oldFendlesEstimate } from './oldFendlesEstimate'

const now = new Date('2026-03-30T12:00:00Z')
const OLD = '2026-01-01T12:00:00Z'

type Fendle = Partial<{ parent: string; stays: boolean; made: string; holds: string[] }>

/** For example "garden 2 goes" if two notes leave the fendle "garden", which is then removed. */
function estimate(
  fendles: Record<string, Fendle>,
  ...payloads: [opType: string, payload: object][]
) {
  const facts: FendleFacts = {
    fendles: Object.entries(fendles).map(([id, { parent, stays = false, made = OLD }]) => ({
      id: idFrom(id),
      name: id,
      parentId: parent ? idFrom(parent) : null,
      stays,
      createdAt: made,
    })),
    members: new Map(Object.entries(fendles).map(([id, { holds = [] }]) => [id, holds])),
  }
  const acts = payloads.map(([opType, payload]) => ({
    opType,
    payload: { ...payload },
    status: 'proposed' as const,
  }))
  const { rows } = oldFendlesEstimate(acts, facts, now)
  return rows.map(({ path, leaving, removed }) => `${path} ${leaving}${removed ? ' goes' : ''}`)
}

const FILED = { itemIds: ['a', 'b'], unfileFromOthers: true, fendleKey: 'new' }

test.each<[string, Record<string, Fendle>, [string, object][], string[]]>([
  [
    'if all notes leave a fendle, it is removed, and so is its empty parent',
    { home: {}, garden: { parent: 'home', holds: ['a', 'b'] } },
    [['file_cluster', FILED]],
    ['home › garden 2 goes', 'home 0 goes'],
  ],
  [
    'a fendle with another note stays',
    { garden: { holds: ['a', 'old'] } },
    [['file_cluster', FILED]],
    ['garden 1'],
  ],
  [
    'the Inbox stays',
    { Inbox: { holds: ['a', 'b'] }, garden: { holds: ['a'] } },
    [['file_cluster', { ...FILED, unfileFromOthers: false }]],
    ['Inbox 2'],
  ],
  [
    'a fendle that the person wants to keep stays',
    { garden: { holds: ['a'], stays: true } },
    [['file_cluster', FILED]],
    ['garden 1'],
  ],
  [
    'a fendle that receives notes stays',
    { garden: { holds: ['a'] }, shed: {} },
    [['file_cluster', { ...FILED, filesIntoExisting: true, existingCategoryId: 'shed' }]],
    ['garden 1 goes'],
  ],
  [
    'a fendle in which a new one is created stays',
    { garden: {}, shed: {} },
    [['create_category', { parentId: 'garden' }]],
    ['shed 0 goes'],
  ],
  [
    'an empty fendle made this week stays',
    { fresh: { made: '2026-03-28T12:00:00Z' }, stale: {} },
    [],
    ['stale 0 goes'],
  ],
  [
    'a fendle that loses its only note is removed',
    { garden: { holds: ['a'] } },
    [['unfile_items', { itemIds: ['a'] }]],
    ['garden 1 goes'],
  ],
  ['two fendles nested in each other stay', { a: { parent: 'b' }, b: { parent: 'a' } }, [], []],
])('estimates what happens to old fendles: %s', (_name, fendles, acts, rows) =>
  expect(estimate(fendles, ...acts)).toEqual(rows),
)
