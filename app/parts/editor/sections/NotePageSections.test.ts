import { expect, test, vi } from 'vitest'
import { NotePageSections, type SectionPlacing } from './NotePageSections'

const text = (words: string, overrides: Partial<SectionPlacing> = {}): SectionPlacing => ({
  section: { kind: 'text', text: words },
  name: 'keptText',
  onPress: () => {},
  ...overrides,
})

test('keeps sections in order, and only updates the page if something visible changes', () => {
  const sections = new NotePageSections()
  const listener = vi.fn()
  sections.subscribe(listener)
  sections.put('b', text('second'))
  sections.put('a', text('first'))
  sections.put('c', text('top', { name: 'fendles' }))
  expect(sections.getSnapshot().map(({ id }) => id)).toEqual(['c', 'a', 'b'])
  expect(listener).toHaveBeenCalledTimes(3)

  const pressed = vi.fn()
  sections.put('b', text('second', { onPress: pressed }))
  expect(listener).toHaveBeenCalledTimes(3)
  sections.press('b', 'undo')
  expect(pressed).toHaveBeenCalledWith('undo')

  sections.remove('b')
  sections.press('b', 'undo')
  expect(pressed).toHaveBeenCalledOnce()
  expect(listener).toHaveBeenCalledTimes(4)
})
