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

test.each<[string, RecipeRecordContent[], string[]]>([
  ['a reading that the job saved apart', [apart], ['new']],
  ['none once it was shown', [job({ savedVersionId: 'new', apartCleared: true })], []],
  ['none once it is chosen', [apart, testSelection({ sourceRevisionId: 'new' })], []],
  ['one that the changes couldn’t be carried over to', [carried('failed', 'old')], ['new']],
  ['none if they were carried over later', [carried('failed', 'old'), carried('done', 'old')], []],
  ['none if the changes were already on that version', [carried('failed', 'new')], []],
])('finds versions that aren’t shown automatically: %s', (_what, contents, expected) => {
  const records = contents.map((content, index) => testRecord(`${index}`, content))
  expect([...apartVersionIdsOf(records)]).toEqual(expected)
})
