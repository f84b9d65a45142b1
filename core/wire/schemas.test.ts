import { describe, expect, test } from 'vitest'
import type { z } from 'zod'
import { idFrom, newId } from '../ids/recordId'
import { agentRunSchema } from './agentRuns'
import { updateAiPrefsRequestSchema } from './aiPrefs'
import { aiTransformRequestSchema, aiTransformResponseSchema } from './aiTransform'
import { bookmarkMoveRequestSchema } from './bookmarks'
import { namedThingSchema, namedThingVerdictOpPayloadSchema } from './namedThings'
import { nearQuerySchema } from './nearby'
import { noteOpenedAnswerSchema } from './noteOpened'
import { orderNotePair } from './notePairs'
import { pdfDocumentAnalysisSchema } from './pdfDocument'
import { placeSearchQuerySchema } from './placeSearch'
import { pushResponseSchema } from './push'
import { recentlyDeletedCursorSchema } from './recentlyDeleted'
import { createAttachmentUploadRequestSchema } from './uploads'

const id = newId()
const time = '2026-03-02T10:00:00Z'
const thing = {
  id,
  itemId: id,
  saidAs: 'Dune',
  kind: 'book',
  status: 'found',
  createdAt: time,
  updatedAt: time,
  deletedAt: null,
}
const filing = {
  title: null,
  dueAt: null,
  dueAllDay: null,
  recurrence: null,
  confidence: 0.9,
  isGuess: false,
  newFendle: { parentPath: 'Work', name: 'Trips', description: '' },
  intent: 'keep',
  phaseTwo: false,
}
const { phaseTwo: _, ...unfinishedFiling } = filing
const run = { id: 'r1', kind: 'caretaker', trigger: 'daily', status: 'done', startedAt: time }

describe('parsing replaces invalid values and adds missing ones', () => {
  test.each<[string, z.ZodType, unknown, Record<string, unknown>]>([
    ['a thing of an unknown kind', namedThingSchema, { ...thing, kind: 'song' }, { kind: null }],
    [
      'a match with a bad price',
      namedThingSchema,
      {
        ...thing,
        match: {
          notInSave: false,
          facts: { price: { amount: 1, currency: 'US' }, venue: 'Arena' },
        },
      },
      { match: { notInSave: undefined, facts: { price: undefined, venue: 'Arena' } } },
    ],
    [
      'a match with a bad address',
      namedThingSchema,
      { ...thing, match: { url: 7 } },
      { match: null },
    ],
    [
      'a run with a bad number',
      agentRunSchema,
      { ...run, summary: { merges: 'two', digest: 'Moved 3.' } },
      { summary: { merges: undefined, digest: 'Moved 3.' } },
    ],
    [
      'an empty analysis of a PDF',
      pdfDocumentAnalysisSchema,
      {},
      { version: 1, documentKind: 'other', summary: '', recipes: [], model: null },
    ],
    ['an empty answer about an opened note', noteOpenedAnswerSchema, {}, { status: 'not_needed' }],
    [
      'a filing without lists',
      pushResponseSchema,
      { results: [{ opId: id, result: 'applied', filing, later: 1 }] },
      { results: [{ filing: { fendleIds: [], things: [], newFendle: { parentId: null } } }] },
    ],
    [
      'a file whose type is not allowed',
      createAttachmentUploadRequestSchema,
      {
        id,
        kind: 'file',
        mime: 'image/svg+xml',
        byteSize: 1,
        inline: false,
        addedAt: '2026-05-01T10:00:00Z',
      },
      { mime: 'application/octet-stream' },
    ],
    [
      'a search near a place',
      nearQuerySchema,
      { lat: '52.5', lng: '13.4' },
      { lat: 52.5, limit: 8 },
    ],
  ])('reads %s', (_case, schema, value, read) => {
    expect(schema.parse(value)).toMatchObject(read)
  })
})

const move = { noteId: id, fromFendleId: id, toFendleId: newId(), expectedFendleIds: [id] }
const patch = { mode: 'patch', ops: [], baseContent: '', generatedAt: time }

describe('validation errors', () => {
  test.each<[string, z.ZodType, unknown, string[]]>([
    [
      'a verdict whose address is a number',
      namedThingSchema,
      { ...thing, verdictUrl: 7 },
      ['verdictUrl'],
    ],
    [
      'a verdict without its address',
      namedThingVerdictOpPayloadSchema,
      { verdict: 'confirmed' },
      ['url'],
    ],
    [
      'a membership revision of null',
      pushResponseSchema,
      { results: [{ opId: id, result: 'error', membershipRevision: null }] },
      ['results.0.membershipRevision'],
    ],
    [
      'a filing without a required field',
      pushResponseSchema,
      { results: [{ opId: id, result: 'applied', filing: unfinishedFiling }] },
      ['results.0.filing.phaseTwo'],
    ],
    [
      'a summary made of edits',
      aiTransformResponseSchema,
      { ...patch, action: 'summary' },
      ['action'],
    ],
    [
      'a blank instruction',
      aiTransformRequestSchema,
      { action: 'list', instruction: '  ' },
      ['instruction'],
    ],
    // An error about the whole value has an empty field name.
    ['an update without any preference', updateAiPrefsRequestSchema, {}, ['']],
    ['a latitude without a longitude', placeSearchQuerySchema, { q: 'Rome', lat: '41.9' }, ['']],
    ['a limit with a fraction', nearQuerySchema, { lat: '1', lng: '1', limit: '2.5' }, ['limit']],
    [
      'a bookmark move from a fendle to itself, without that fendle in `expectedFendleIds`',
      bookmarkMoveRequestSchema,
      { ...move, toFendleId: id, expectedFendleIds: [newId()] },
      ['toFendleId', 'expectedFendleIds'],
    ],
    [
      'a cursor with seven decimal places',
      recentlyDeletedCursorSchema,
      `2026-03-02T10:00:00.1234567Z_${id}`,
      [''],
    ],
  ])('names the faulty fields of %s', (_case, schema, value, fields) => {
    const issues = schema.safeParse(value).error?.issues ?? []
    expect(issues.map(({ path }) => path.join('.'))).toEqual(fields)
  })
})

test('sorts a pair of notes by id, ignoring case', () => {
  const pair = { noteA: 'aa', noteB: 'bb' }
  expect(orderNotePair(idFrom('BB'), idFrom('aa'))).toEqual(pair)
  expect(orderNotePair(idFrom('aa'), idFrom('bb'))).toEqual(pair)
})
