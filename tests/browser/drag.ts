import type { Page } from 'playwright-core'

/**
 * `from` and `to` are vertical positions. The finger rests before it is lifted, so that the page doesn't keep gliding.
 */
export async function drag(
  device: Page,
  { from, to, x = 150, toX = x }: { from: number; to: number; x?: number; toX?: number },
): Promise<void> {
  const phone = await device.context().newCDPSession(device)
  const touch = (type: 'touchStart' | 'touchMove', progress: number) => {
    const finger = { x: x + (toX - x) * progress, y: from + (to - from) * progress }
    return phone.send('Input.dispatchTouchEvent', { type, touchPoints: [finger] })
  }
  await touch('touchStart', 0)
  for (let step = 1; step <= 10; step += 1) {
    await touch('touchMove', step / 10)
    await device.waitForTimeout(20)
  }
  await device.waitForTimeout(200)
  await phone.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
