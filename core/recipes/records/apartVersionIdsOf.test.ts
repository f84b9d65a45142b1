import { expect, test } from 'vitest'
import { newId } from '../../ids/recordId'
import { apartVersionIdsOf } from './apartVersionIdsOf'
import type { CarryOver, RecipeRecordContent, SourceJob } from './recordContents'
import { testRecord, testSelection } from './testRecords'

const job = (overrides: Partial<SourceJob>): RecipeRecordContent => ({
  kind: 'source_job',
  status: 'ready',
  issues: [],
  error: null,
  recipes: [],
  itemId: newId(),
  candidates: [],
  sources: [],
  automaticReview: false,
  ...overrides,
})
const carried = (status: CarryOver['status'], fromVersionId: string): RecipeRecordContent => ({
  kind: 'carry_over',
  status,
  fromVersionId,
  toVersionId: 'new',
  seenAt: null,
  entries: [],
})
const apart = job({ savedVersionId: 'new' })

// A version that is kept apart was saved, but the recipe still shows another version.
test.each<[string, RecipeRecordContent[], string[]]>([
  ['keeps a version apart if it was saved without being shown', [apart], ['new']],
  [
    'no longer keeps a version apart after a newer one was shown',
    [job({ savedVersionId: 'old', apartCleared: true })],
    [],
  ],
  [
    'no longer keeps a version apart after the person has selected it',
    [apart, testSelection({ sourceRevisionId: 'new' })],
    [],
  ],
  [
    'keeps a version apart if the person’s changes couldn’t be carried over to it',
    [carried('failed', 'old')],
    ['new'],
  ],
  [
    'no longer keeps a version apart after the person’s changes were carried over to it',
    [carried('failed', 'old'), carried('done', 'old')],
    [],
  ],
  [
    'ignores a failed carry-over whose old and new version are the same',
    [carried('failed', 'new')],
    [],
  ],
])('%s', (_what, contents, expected) => {
  const records = contents.map((content, index) => testRecord(`${index}`, content))
  expect([...apartVersionIdsOf(records)]).toEqual(expected)
})
