import { newId } from '@fendles/core/ids/recordId'
import { anchorize } from '@fendles/core/tasks/blockAnchor'
import type { Page } from 'playwright-core'
import { test } from 'vitest'
import { noteOp, type TestAccount, thingOp } from '../../server/operations/testAccount'
import { expectMessage, keepUndoVisible } from './appMessages'
import { noteTextOf } from './noteEditor'
import { useDevices } from './openDevice'
import { visit } from './visit'

const { openHome, otherDevice } = useDevices()

/** Also adds a note that mentions the topic. */
async function addTopic({ push }: TestAccount, name: string): Promise<string> {
  const [thingId, noteId] = [newId(), newId()]
  const content = `Read of ${name}`
  const anchor = anchorize(content, content.indexOf(name), content.length)
  await push(
    noteOp(noteId, { content, source: 'text' }),
    thingOp(thingId, { name, kind: 'topic' }),
    { entity: 'item_entity', entityId: noteId, payload: { entityId: thingId, ...anchor } },
  )
  return thingId
}

const page = (device: Page) => device.getByTestId('thing-page').last()

async function choose(device: Page, row: string): Promise<void> {
  await page(device).getByTestId('thing-more').tap()
  await device.getByTestId(`thing-menu-${row}`).tap()
}

test('renames, deletes and restores a thing on its page, and adds a note about it', async () => {
  const thingId = await addTopic(await otherDevice('ana'), 'Soundscape')
  const device = await openHome('ana')
  await visit(device, `/thing/${thingId}`)
  await page(device).getByRole('heading', { name: 'Soundscape' }).waitFor()

  await choose(device, 'rename')
  await device.getByTestId('rename-thing').getByRole('textbox').fill('Soundscapes')
  await device.getByTestId('rename-thing-save').dblclick()
  await page(device).getByRole('heading', { name: 'Soundscapes' }).waitFor()

  await page(device).getByTestId('thing-add-note').tap()
  await device.getByTestId('capture-thing').waitFor()
  await noteTextOf(device).fill('Rain on a tin roof')
  await device.getByTestId('note-back').tap()
  await page(device).getByText('Sources · 2').waitFor()
  await page(device).getByText('Rain on a tin roof').waitFor()

  await keepUndoVisible(device)
  await choose(device, 'delete')
  await device.getByText('The 2 notes it came from are kept.').waitFor()
  await device.getByTestId('delete-thing-commit').dblclick()
  await device.getByTestId('home').waitFor()
  await device.getByTestId('app-message').getByText('Undo').tap()
  await expectMessage(device, '“Soundscapes” is back')
  await visit(device, `/thing/${thingId}`)
  await page(device).getByText('Sources · 2').waitFor()
})

test('opens a thing’s page from the words that name it in a note', async () => {
  await addTopic(await otherDevice('cleo'), 'Glaciers')
  const device = await openHome('cleo')
  await device.getByTestId('recent-notes').getByText('Read of Glaciers').first().tap()
  await noteTextOf(device).locator('.thing').tap()
  await page(device).getByRole('heading', { name: 'Glaciers' }).waitFor()
})

test('says on an open page that another device has deleted the thing', async () => {
  const other = await otherDevice('ben')
  const thingId = await addTopic(other, 'Tides')
  const device = await openHome('ben')
  await visit(device, `/thing/${thingId}`)
  await page(device).getByRole('heading', { name: 'Tides' }).waitFor()
  await other.push(thingOp(thingId, {}, { op: 'delete' }))
  await page(device).getByText('“Tides” was deleted').waitFor()
  await page(device).getByText('Go to Home').tap()
  await device.getByTestId('home').waitFor()
})
