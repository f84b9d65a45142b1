import type { Page } from 'playwright-core'

/** Drags by a finger that comes to rest before it lifts. */
export async function drag(
  device: Page,
  { from, to, x = 150 }: { from: number; to: number; x?: number },
): Promise<void> {
  const phone = await device.context().newCDPSession(device)
  const touch = (type: 'touchStart' | 'touchMove', y: number) =>
    phone.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y }] })
  await touch('touchStart', from)
  for (let step = 1; step <= 10; step += 1) {
    await touch('touchMove', from + ((to - from) * step) / 10)
    await device.waitForTimeout(20)
  }
  await device.waitForTimeout(200)
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
