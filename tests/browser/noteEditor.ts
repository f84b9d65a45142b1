import type { Page } from 'playwright-core'

/** The page within the app in which notes are written. */
export const editorOf = (device: Page) => device.frameLocator('[data-testid=editor-layer] iframe')

export const noteTextOf = (device: Page) =>
  editorOf(device).getByRole('textbox', { name: 'Note', exact: true })

export const titleOf = (device: Page) =>
  editorOf(device).getByRole('textbox', { name: 'Title', exact: true })
