import type { FendlePreviewNote } from '@fendles/client/reads/fendles/fendlePreview'
import { idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { notePreview } from './notePreview'

const NOW = new Date('2026-03-02T12:00:00Z')
const soup: FendlePreviewNote = {
  id: idFrom('soup'),
  title: 'Tomato soup',
  content: 'With basil',
  sourceUrl: null,
  enrichment: null,
  recordedMs: null,
  createdAt: '2026-03-01T09:00:00Z',
  kinds: null,
  covers: null,
}
const saved = { sourceUrl: 'https://www.example.org/soup' }

test.each<[string, Partial<FendlePreviewNote>, object]>([
  ['written by hand', {}, { title: 'Tomato soup', kind: 'note', meta: 'Yesterday' }],
  ['saved from a page', saved, { kind: 'link', meta: 'example.org' }],
  [
    'saved from a site with a name',
    { ...saved, enrichment: '{"siteName":" Good Food "}' },
    { meta: 'Good Food' },
  ],
  ['with a recipe and a place', { ...saved, kinds: 'place,recipe' }, { kind: 'recipe' }],
  ['about a topic, which has no icon of its own', { kinds: 'topic' }, { kind: 'note' }],
])('previews a note %s', (_what, fields, preview) => {
  expect(notePreview({ ...soup, ...fields }, NOW, 'UTC')).toMatchObject(preview)
})
