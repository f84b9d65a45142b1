import type { AiTransformResponse } from '@fendles/core/wire/aiTransform'
import { expect, test } from 'vitest'
import { ApiError } from '../../base/api/ApiError'
import {
  type AiAnswer,
  aiProposalLabel,
  aiProposalMessage,
  hasTextToKeep,
  proposalForAnswer,
  writingToolFailureMessage,
} from './aiProposal'
import { taskLines, textWithAnswer } from './textWithAnswer'

const generatedAt = '2026-12-23T10:00:00Z'
const patch = (old_str: string, new_str: string, baseContent: string) =>
  ({
    mode: 'patch',
    action: 'rewrite',
    ops: [{ old_str, new_str }],
    baseContent,
    generatedAt,
  }) satisfies AiAnswer
const summary = (result: string) =>
  ({ mode: 'replace', action: 'summary', result, generatedAt }) satisfies AiAnswer

test.each<[string, AiTransformResponse, string, string[], string | null]>([
  [
    'an answer without changes',
    { ...patch('a', 'b', 'a'), ops: [] },
    'Rewrite',
    [],
    'Nothing to change — the note already looks good.',
  ],
  ['an empty summary', summary(' '), 'Summary', [], 'This note is already too short to summarise.'],
  [
    'an answer that was cut off',
    { mode: 'truncated', action: 'list', generatedAt },
    'Couldn’t finish that',
    [],
    'Ran out of room to finish this — nothing changed. Try a shorter selection.',
  ],
  [
    'a list of tasks',
    { mode: 'items', action: 'todos', items: ['2 * 3'], generatedAt },
    'Tasks',
    ['2 * 3'],
    null,
  ],
  [
    'an empty list of tasks',
    { mode: 'items', action: 'todos', items: [], generatedAt },
    'Tasks',
    [],
    'No new tasks in this note.',
  ],
])('makes a proposal from %s', (_what, answer, label, words, message) => {
  const proposal = proposalForAnswer(answer)
  expect(aiProposalLabel(proposal)).toBe(label)
  expect('lines' in proposal ? proposal.lines.map(({ text }) => text) : []).toEqual(words)
  expect(hasTextToKeep(proposal) ? null : aiProposalMessage(proposal)).toBe(message)
})

test('shows the lines that a result removes', () => {
  const note = '# Trip\n\nPack **the** tent\n- Call Ann'
  const proposal = proposalForAnswer(patch(note, '# Trip\n- Call Ann', note))
  expect(proposal).toMatchObject({ takenOut: [{ text: 'Pack the tent' }] })
})

test.each([
  [
    'AI is off',
    403,
    { error: 'ai_consent_required' },
    /Writing tools need AI processing.*Settings/,
  ],
  ['the selected text has changed', 409, { error: 'stale_selection' }, /^Those words changed/],
  ['there is another conflict', 409, { error: 'conflict' }, /^Couldn’t run that/],
  [
    'the server has no language model',
    501,
    { error: 'not_configured', message: 'No provider.' },
    /^No provider\.$/,
  ],
  ['the server fails', 500, { error: 'server_error', message: 'Oops' }, /^Couldn’t run that/],
])('shows the right message if %s', (_case, status, body, words) => {
  const error = new ApiError('refused', 'http', status, body)
  expect(writingToolFailureMessage(error)).toMatch(words)
})

test.each([
  [
    'applies a patch to the text that it was made for',
    'Pack bag',
    patch('bag', 'the bag', 'Pack bag'),
    'Pack the bag',
  ],
  [
    'doesn’t apply a patch to a note that has changed',
    'Pack bags',
    patch('bag', 'the bag', 'Pack bag'),
    null,
  ],
  ['adds a summary above the text', '\nPack\n', summary('Travel.'), 'Travel.\n\nPack'],
  ['uses a summary as the text of an empty note', ' ', summary('Travel.'), 'Travel.'],
])('%s', (_title, content, answer, result) => {
  const kept = textWithAnswer(content, answer)
  expect(kept.ok ? kept.content : null).toBe(result)
})

test('escapes formatting characters in tasks', () => {
  expect(taskLines(['Pack', '*now*'])).toBe('- [ ] Pack\n- [ ] \\*now\\*')
})
