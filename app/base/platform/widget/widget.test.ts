import { expect, test, vi } from 'vitest'
import { widget } from './widget.ios'

/** The data an iPhone stores for the widget. It must be a valid property list, otherwise the system closes the app. */
const storedData = vi.hoisted(() => ({ last: null as unknown }))
vi.mock('expo-widgets', () => {
  function keep(value: unknown) {
    if (JSON.stringify(value).includes('null')) throw new Error('non-property-list object')
    storedData.last = value
  }
  return {
    createWidget: (_name: string, _layout: unknown, initialProps: unknown) => {
      keep(initialProps)
      return { updateTimeline: keep, updateSnapshot: keep }
    },
  }
})
vi.mock('@expo/ui/swift-ui', () => ({}))
vi.mock('@expo/ui/swift-ui/modifiers', () => ({}))

test('stores the widget’s content in a form that an iPhone accepts', () => {
  const task = { id: 'tea', title: 'Buy tea', listName: null, when: null, isLate: false }
  const day = { tasks: [task], counts: '1 today', emptyLine: null }
  widget?.show([{ from: new Date(0), day }], null)
  const props = {
    day: { tasks: [{ id: 'tea', title: 'Buy tea', isLate: false }], counts: '1 today' },
  }
  expect(storedData.last).toMatchObject([{ date: new Date(0), props }])
  widget?.clear()
  expect(storedData.last).toEqual({ speakLink: 'fendles://capture?voice=1' })
})
