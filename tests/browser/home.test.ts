import { test } from 'vitest'
import { useDevices } from './openDevice'

const { openHome, saveNote } = useDevices()

test('a note shows on Home as it was written, and the avatar leads to the settings', async () => {
  const page = await openHome('nora')
  await page.getByText('Nothing saved yet').waitFor()

  await saveNote('nora', 'Call the plumber')
  await page.getByTestId('recent-notes').getByText('Call the plumber').waitFor()
  await page.getByTestId('recent-notes').getByText('Today').waitFor()

  await page.getByLabel('Open settings and profile').tap()
  await page.getByText('nora@example.test').waitFor()
  await page.waitForURL('**/settings')
})
