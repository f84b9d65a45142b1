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
  await watch()
  await expect.poll(video).toBeGreaterThan(0.2)
  // The clip stops automatically where the next step begins.
  await expect.poll(video).toBeNull()
  await device.context().setOffline(true)
  await device.getByTestId('cook-next').tap()
  await device.getByTestId('cook-counter').filter({ hasText: '4 of 6' }).waitFor()
  await watch()
  await expect.poll(video).toBeGreaterThan(6.2)
})
