import { test } from 'vitest'
import { useDevices } from './openDevice'

const { openHome, saveNote } = useDevices()

test('someone new begins with a note, and finds it before there is a fendle', async () => {
  const page = await openHome('lou')
  await page.getByTestId('no-recent-notes').getByRole('button', { name: 'New note' }).tap()
  await page.waitForURL('**/capture')
  await page.goBack()
  await saveNote('lou', 'Call the plumber')
  await page.getByText('NOT ON A FENDLE YET').waitFor()
  await page.getByTestId('loose-notes').getByText('Call the plumber').waitFor()
  await page.getByRole('button', { name: 'New fendle' }).waitFor()
})

test('a note shows on Home as it was written, and the avatar leads to the settings', async () => {
  const page = await openHome('nora')
  await page.getByText('Nothing saved yet').waitFor()

  await saveNote('nora', 'Call the plumber')
  await page.getByTestId('recent-notes').getByText('Call the plumber').waitFor()
  await page.getByTestId('recent-notes').getByText('Today').waitFor()

  await page.getByLabel('Open settings and profile').tap()
  await page.getByText(/^nora.*@example\.test$/).waitFor()
  await page.waitForURL('**/settings')
})
