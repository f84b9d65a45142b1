import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { expect, test, vi } from 'vitest'
import type { ComposerView } from '../composer/composerViews'
import { startTool } from './startTool'

vi.mock('@fendles/app/base/person/aiConsent', () => ({ learnAiConsent: async () => {} }))
vi.mock('@fendles/app/base/platform/widget/widgetKey', () => ({ getWidgetKey: async () => 'key' }))
vi.mock('@fendles/design/menus/showActionMenu', () => ({ showActionMenu: vi.fn() }))

test.each([
  ['starts a recording', false, 1],
  ['doesn’t record if the person has already left the note', true, 0],
])('the widget %s', async (_what, isLeft, times) => {
  const start = vi.fn()
  const composer = { voice: { start, isLeft: () => isLeft }, editor: { text: {} } }
  const wanted = { tool: 'voice', widgetKey: 'key' } as const
  await startTool({} as LibraryClient, wanted, composer as unknown as ComposerView)
  expect(start).toHaveBeenCalledTimes(times)
})
