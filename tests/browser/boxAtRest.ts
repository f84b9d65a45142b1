import type { Locator } from 'playwright-core'

type Box = NonNullable<Awaited<ReturnType<Locator['boundingBox']>>>

/** The position of an element after it has stopped moving, so that a touch doesn't miss it. */
export async function boxAtRest(part: Locator): Promise<Box> {
  const element = await part.elementHandle()
  await element?.waitForElementState('stable')
  const box = await element?.boundingBox()
  if (!box) throw new Error('The element isn’t on the screen.')
  return box
}
