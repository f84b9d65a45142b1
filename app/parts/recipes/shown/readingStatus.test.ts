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

const recipeWith = (status: SourceJobStatus | 'none') =>
  testRecipe({ steps: [testStep('stir', 'Stir')] }, status === 'none' ? [] : [jobThatIs(status)])

type Case = [
  call: ReadingCall,
  job: SourceJobStatus | 'none',
  readStatus: 'reading' | 'read' | 'failed',
  status: string,
  line?: string,
]

test.each<Case>([
  // Readings started on this page
  ['running', 'none', 'read', 'reading', 'reading'],
  ['failed', 'none', 'read', 'failed', 'failed'],
  ['unsent_left', 'failed', 'read', 'idle', 'failed'],
  ['consent', 'none', 'read', 'consent'],
  ['done', 'ready', 'read', 'done'],
  // Readings started on another device
  ['idle', 'running', 'read', 'reading', 'reading'],
  ['idle', 'interrupted', 'read', 'failed', 'failed'],
  ['idle', 'canceled', 'read', 'failed'],
  // Readings started by the server
  ['idle', 'none', 'reading', 'reading', 'reading'],
  ['idle', 'none', 'failed', 'failed'],
])(
  'with a request "%s", a job "%s" and a source "%s", the status is "%s"',
  (call, job, readStatus, status, line) => {
    const recipeAndSource = { recipe: recipeWith(job), source: { readStatus } }
    const reading = readingStatusFor({ call, ...recipeAndSource })
    expect(reading).toBe(status)
    expect(rereadLineFor({ reading, ...recipeAndSource })?.kind).toBe(line)
  },
)
