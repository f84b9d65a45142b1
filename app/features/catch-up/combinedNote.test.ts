import { expect, test } from 'vitest'
import { combinedNote, needsDraft } from './combinedNote'

test('asks for a new draft of a merge if one of the notes has changed since the last draft', () => {
  const note = (content: string, changedAt: string) => ({
    title: null,
    content,
    sourceUrl: null,
    changedAt,
  })
  const [kept, folded] = [note('Buy soil', '2026-03-01'), note('Sow peas', '2026-03-01')]
  const draft = { title: null, content: 'Buy soil\nSow peas', draftedAt: '2026-03-02' }
  expect(needsDraft({ kept, folded, draft })).toBe(false)

  const texts = { kept, folded: note('Sow peas in April', '2026-03-03'), draft }
  expect(needsDraft(texts)).toBe(true)
  expect(combinedNote(texts, { state: 'writing' })).toMatchObject({
    content: 'Buy soil\n\nSow peas in April',
    line: 'Combining the two texts. Until that’s done, one follows the other.',
  })
})
