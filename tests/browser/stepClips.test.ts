import { expect, test } from 'vitest'
import { useSample } from './openSample'
import { visit } from './visit'

const openSample = useSample()

test('plays only the part of a video that shows the step, also offline', async () => {
  const device = await openSample()
  await device.getByTestId('home').waitFor()
  await visit(device, '/library/recipes')
  await device.getByText('Lemon and olive oil cake').first().tap()
  await device.getByTestId('recipe-cook').tap()
  const video = () =>
    device.evaluate(() => {
      const [shown] = document.querySelectorAll('video')
      return shown && !shown.paused ? shown.currentTime : null
    })
  const watch = () => device.locator('[data-testid^="clip-"]:not([inert] *)').last().tap()

  await device.getByTestId('cook-counter').filter({ hasText: '3 of 6' }).waitFor()
  // The video is downloaded while the person reads the step.
  await expect.poll(() => device.evaluate(isVideoStored)).toBe(true)
  await device.context().setOffline(true)
  await watch()
  await expect.poll(video).toBeGreaterThan(0.2)
  // The clip stops automatically where the next step begins.
  await expect.poll(video).toBeNull()
  await device.getByTestId('cook-next').tap()
  await device.getByTestId('cook-counter').filter({ hasText: '4 of 6' }).waitFor()
  await watch()
  await expect.poll(video).toBeGreaterThan(6.2)
})

async function isVideoStored(): Promise<boolean> {
  const root = await navigator.storage.getDirectory()
  const accounts = await root.getDirectoryHandle('files')
  for await (const account of accounts.values()) {
    if (!(account instanceof FileSystemDirectoryHandle)) continue
    for await (const file of (await account.getDirectoryHandle('attachments')).values()) {
      const isVideo = file instanceof FileSystemFileHandle && file.name.endsWith('.mp4')
      // The file is empty until the download is complete.
      if (isVideo && (await file.getFile()).size > 0) return true
    }
  }
  return false
}
