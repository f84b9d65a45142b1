import { expect, test } from 'vitest'
import { idFrom } from '../ids/recordId'
import {
  dropAncestorPaths,
  fendleIdsByPath,
  pruneFendleTree,
  renderTreePaths,
  selectRelevantFendleBranches,
  type TreeFendle,
} from './fendlesForModel'

/** Each branch is written as "parent/id". The fendle's name is the id in capitals. */
function tree(...branches: string[]): TreeFendle[] {
  return branches.map((branch) => {
    const [id = '', parentId = null] = branch.split('/').reverse()
    return { ...fendleIn(id, parentId), name: id.toUpperCase() }
  })
}

const ids = (fendles: TreeFendle[]) => fendles.map(({ id }) => id).join(' ')

test('maps fendles to paths and back, except the Inbox itself and fendles that can’t be reached from the top level', () => {
  const fendles = [
    ...tree('kitchen', ' inbox ', ' inbox /later', 'gone/lost', 'b/a', 'a/b'),
    { ...fendleIn('bread', 'kitchen'), description: ' Rye,\n  mostly ' },
    { ...fendleIn('z', null), name: 'KITCHEN' },
  ]
  expect(renderTreePaths(fendles).split('\n')).toEqual([
    ' INBOX  / LATER',
    'KITCHEN',
    'KITCHEN / bread — Rye, mostly',
    'KITCHEN',
  ])
  expect([...fendleIdsByPath(fendles)]).toEqual([
    [' INBOX  / LATER', 'later'],
    ['KITCHEN', 'kitchen'],
    ['KITCHEN / bread', 'bread'],
  ])
})

function fendleIn(id: string, parentId: string | null): TreeFendle {
  return {
    id: idFrom(id),
    parentId: parentId === null ? null : idFrom(parentId),
    name: id,
    description: null,
    noteCount: 0,
  }
}

test('keeps the branches with the most notes if there are too many fendles', () => {
  const fendles = tree('few', 'many', 'many/empty', 'many/full', 'x/y', 'y/x')
  const counted = fendles.map((one) => ({ ...one, noteCount: { FEW: 2, FULL: 5 }[one.name] ?? 0 }))
  expect(ids(pruneFendleTree(counted, 3))).toBe('many empty full')
  expect(ids(pruneFendleTree(counted, 2))).toBe('many full')
  expect(ids(pruneFendleTree(counted, 6))).toBe('few many empty full y x')
})

test('includes the parents and siblings of relevant fendles', () => {
  const fendles = tree('a', 'b', 'a/c', 'a/d', 'c/e', 'c/f', 'd/g', 'x/y', 'y/x')
  expect(ids(selectRelevantFendleBranches(fendles, [idFrom('e'), idFrom('unknown')]))).toBe(
    'a c e f',
  )
  expect(ids(selectRelevantFendleBranches(fendles, [idFrom('x')]))).toBe('y x')
})

test('drops the paths of parents if a nested fendle is listed', () => {
  const paths = ['Home', 'Home / Kitchen', 'Home', 'Work', 'Homework']
  expect(dropAncestorPaths(paths)).toEqual(['Home / Kitchen', 'Work', 'Homework'])
})
