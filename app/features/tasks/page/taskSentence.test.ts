import { anchorize } from '@fendles/core/tasks/blockAnchor'
import { expect, test } from 'vitest'
import { taskSentence } from './taskSentence'

const NOTE =
  '# Garden\nOrder the **seed potatoes** before spring. **Then rest**.\n- [ ] Dig the bed'
const NOWHERE = { anchorStart: null, anchorEnd: null, anchorHash: null, anchorText: null }

function taskAt(words: string) {
  const start = NOTE.indexOf(words)
  return { text: words, ...anchorize(NOTE, start, start + words.length) }
}

test.each([
  ['words inside a sentence', taskAt('seed potatoes'), 'Order the |seed potatoes| before spring.'],
  ['words inside a longer bold text', taskAt('rest'), 'Then |rest|.'],
  ['a renamed task', { ...taskAt('Dig the bed'), text: 'Dig' }, '|Dig the bed|'],
])('shows the sentence around %s', (_case, task, expected) => {
  const sentence = taskSentence(NOTE, task)
  const shown = sentence?.kind === 'sentence' && [sentence.before, sentence.words, sentence.after]
  expect(shown ? shown.join('|') : null).toBe(expected)
})

test.each([
  ['a task that is a whole line', taskAt('Dig the bed')],
  ['a task that isn’t linked to a part of the note', { text: 'Dig', ...NOWHERE }],
])('shows no sentence for %s', (_case, task) => {
  expect(taskSentence(NOTE, task)).toBeNull()
})

test('says that the task’s words were removed from the note', () => {
  expect(taskSentence('Something else', taskAt('Dig the bed'))).toEqual({ kind: 'removed' })
})
