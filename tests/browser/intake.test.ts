import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { expectMessage } from './appMessages'
import { editorOf } from './noteEditor'
import { openApp } from './openApp'
import { useDevices } from './openDevice'
import { button, createAccount } from './signUp'
import { visit } from './visit'

const { openHome, signInAddress } = useDevices()

const LINK =
  '/capture?sharedTitle=Pancakes&sharedText=For%20two&sharedUrl=https%3A%2F%2Ffood.test%2Fpancakes'

async function expectPancakes(device: Page): Promise<void> {
  const textOf = (name: string) => editorOf(device).getByRole('textbox', { name }).innerText()
  await expect.poll(() => textOf('Title')).toBe('Pancakes')
  await expect.poll(() => textOf('Note')).toMatch(/^For two\s+https:\/\/food\.test\/pancakes$/)
}

test('starts a note with a link shared from another app, and opens the saved note if the link is shared again', async () => {
  const device = await openHome('nora')
  await visit(device, LINK)
  await expectPancakes(device)
  await visit(device, LINK)
  await expectPancakes(device)
  await button(device, 'Back').tap()
  const cards = device.getByTestId('recent-notes').getByText('Pancakes', { exact: true })
  await cards.waitFor()

  await visit(device, LINK)
  await device.waitForURL('**/note/*')
  await expectMessage(device, 'Already saved')
  await expectPancakes(device)
  await visit(device, '/')
  await cards.waitFor()
  expect(await cards.count()).toBe(1)
})

test('saves shared content if the person goes back before it is shown', async () => {
  const device = await openHome('vera')
  await device.evaluate(() => {
    const changes = new MutationObserver(() => {
      const back = document.querySelector<HTMLElement>('[data-testid=new-note] [aria-label=Back]')
      if (!back) return
      changes.disconnect()
      back.click()
    })
    changes.observe(document.body, { childList: true, subtree: true })
  })
  await visit(device, LINK)
  await expectMessage(device, 'Saved your unfinished note')
  await device.getByTestId('recent-notes').getByText('Pancakes', { exact: true }).waitFor()
  expect(new URL(device.url()).pathname).toBe('/')
})

test('starts a note with a shared link after the person has signed in', async () => {
  const { page } = await openApp(LINK)
  await createAccount(page, 'ines@example.test')
  await expectPancakes(page)
})

test('opens shared content that was still waiting when the app was closed', async () => {
  const device = await openHome('kira')
  // The format of `offline-worker.js`. Test browsers block service workers.
  await device.evaluate(async () => {
    const manifest = {
      title: 'Pancakes',
      text: 'For two',
      url: 'https://food.test/pancakes',
      files: [],
    }
    const shares = await caches.open('shared-in')
    await shares.put('/shared-in/1/', Response.json(manifest))
  })
  await device.reload()
  await expectPancakes(device)
})

test('shows a menu before a link opens the camera, because browsers need a tap first', async () => {
  const device = await openHome('otto')
  // Browsers treat a test's script as a user gesture, so pretend that there was none.
  await device.addInitScript(() => {
    Object.defineProperty(navigator, 'userActivation', { value: { isActive: false } })
  })
  await device.goto('/capture?camera=1')
  const chooser = device.waitForEvent('filechooser')
  await device.getByText('Camera', { exact: true }).tap()
  await chooser
})

test('asks before a link starts recording, and keeps the focus off the note behind the question', async () => {
  const device = await openHome('paul')
  await visit(device, '/capture?voice=1')
  const question = device.getByText('Record a voice note?')
  await question.waitFor()
  const noteField = editorOf(device).getByRole('textbox', { name: 'Note', exact: true })
  await noteField.waitFor()
  // The editor must not take the focus. Wait, because it would only do that some time after it has been drawn.
  await setTimeout(500)
  await device.keyboard.type('x')
  await device.keyboard.press('Escape')
  await question.waitFor({ state: 'detached' })
  expect(new URL(device.url()).pathname).toBe('/capture')
  expect(await noteField.innerText()).not.toContain('x')
})

test('says that an empty shared file was rejected', async () => {
  const { page: device } = await openApp(await signInAddress('rosa'), { serviceWorkers: 'allow' })
  await device.getByTestId('home').waitFor()
  await device.evaluate(() => navigator.serviceWorker.ready)
  await device.evaluate(() => {
    const form = Object.assign(document.createElement('form'), {
      method: 'POST',
      action: '/share',
      enctype: 'multipart/form-data',
    })
    const files = Object.assign(document.createElement('input'), { type: 'file', name: 'files' })
    const chosen = new DataTransfer()
    chosen.items.add(new File([], 'empty.txt', { type: 'text/plain' }))
    files.files = chosen.files
    form.append(files)
    document.body.append(form)
    form.submit()
  })
  await device.getByText('Couldn’t attach that file · it’s empty').waitFor()
})
