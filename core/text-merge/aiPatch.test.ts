import { describe, expect, test } from 'vitest'
import { applyAiPatch } from './aiPatch'

type Ops = [oldText: string, newText: string][]

const patch = (base: string, ops: Ops, current = base) =>
  applyAiPatch({ current, base, ops: ops.map(([old_str, new_str]) => ({ old_str, new_str })) })

describe('applyAiPatch', () => {
  test.each<[string, string, Ops, string]>([
    ['an empty list of edits', 'a note', [], 'a note'],
    [
      'edits of neighbouring texts in any order',
      'one two',
      [
        [' two', ' 2'],
        ['one', '1'],
      ],
      '1 2',
    ],
    [
      'an edit that adds a table to a note that already has one',
      '|-|\nend',
      [['end', '|-|-|']],
      '|-|\n|-|-|',
    ],
    [
      'an edit whose table isn’t recognized because of a carriage return',
      'end',
      [['end', '|-|\r']],
      '|-|\r',
    ],
  ])('applies %s', (_name, base, ops, content) => {
    expect(patch(base, ops)).toEqual({ ok: true, content })
  })

  test.each<[string, string, Ops, object]>([
    [
      'an edit that matches two places',
      'aaa',
      [['aa', 'b']],
      { code: 'multi_match', opIndex: 0, matchCount: 2 },
    ],
    [
      'an edit that matches nothing',
      'one',
      [
        ['two', ''],
        ['', ''],
      ],
      { code: 'no_match', opIndex: 0 },
    ],
    [
      'an edit without an old text',
      'one',
      [
        ['one', '1'],
        ['', ''],
      ],
      { code: 'empty_old_str', opIndex: 1 },
    ],
    [
      'two edits of the same text',
      'one',
      [
        ['one', '1'],
        ['one', '2'],
      ],
      { code: 'overlapping_ops', opIndex: 1, conflictsWith: 0 },
    ],
    [
      'an edit that creates a table',
      'one',
      [['one', '--|--']],
      { code: 'unsupported_markdown', construct: 'table' },
    ],
  ])('refuses %s', (_name, base, ops, failure) => {
    expect(patch(base, ops)).toMatchObject({ ok: false, failure })
  })

  test('if the note has changed, reports only that, whatever else is wrong with the edits', () => {
    expect(patch('one', [['', '']], 'one ')).toMatchObject({ failure: { code: 'stale_content' } })
  })

  test('says how many places an edit matched', () => {
    expect(patch('a a a', [['a', 'b']])).toMatchObject({
      failure: { message: 'an edit matched 3 places in the note; it must match exactly one' },
    })
  })
})
