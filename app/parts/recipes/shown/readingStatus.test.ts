import { idFrom } from '@fendles/core/ids/recordId'
import type { SourceJobStatus } from '@fendles/core/recipes/records/recordContents'
import { testStep } from '@fendles/core/recipes/records/testRecords'
import { savedRecord, testRecipe } from '@fendles/core/recipes/shown/testRecipe'
import { expect, test } from 'vitest'
import { type ReadingCall, readingStatusFor, rereadLineFor } from './readingStatus'

const jobThatIs = (status: SourceJobStatus) =>
  savedRecord('job', {
    kind: 'source_job',
    status,
    issues: [],
    error: null,
    recipes: [],
    itemId: idFrom('note'),
    candidates: [],
    sources: [],
    automaticReview: false,
  })

const recipeWith = (status?: SourceJobStatus) =>
  testRecipe({ steps: [testStep('stir', 'Stir')] }, status ? [jobThatIs(status)] : [])

type Case = [
  ReadingCall,
  SourceJobStatus | undefined,
  'reading' | 'read' | 'failed',
  string,
  string?,
]

test.each<Case>([
  // Started on this page
  ['running', undefined, 'read', 'reading', 'reading'],
  ['failed', undefined, 'read', 'failed', 'failed'],
  ['unsent_left', 'failed', 'read', 'idle', 'failed'],
  ['consent', undefined, 'read', 'consent'],
  // Started on another device
  ['idle', 'running', 'read', 'reading', 'reading'],
  ['idle', 'interrupted', 'read', 'failed', 'failed'],
  ['idle', 'canceled', 'read', 'failed'],
  // Started by the server
  ['idle', undefined, 'reading', 'reading', 'reading'],
  ['idle', undefined, 'failed', 'failed'],
  ['done', 'ready', 'read', 'done'],
])(
  'with a request "%s", a job "%s" and a source "%s", the status is "%s"',
  (call, job, readStatus, status, line) => {
    const asked = { recipe: recipeWith(job), source: { readStatus } }
    const reading = readingStatusFor({ call, ...asked })
    expect(reading).toBe(status)
    expect(rereadLineFor({ reading, ...asked })?.kind).toBe(line)
  },
)
