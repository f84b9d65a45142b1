import type { Locator } from 'playwright-core'

type Box = NonNullable<Awaited<ReturnType<Locator['boundingBox']>>>

/** Where a part of the page has come to rest. A finger that goes where it was before would miss it. */
export async function boxAtRest(part: Locator): Promise<Box> {
  const element = await part.elementHandle()
  await element?.waitForElementState('stable')
  const box = await element?.boundingBox()
  if (!box) throw new Error('It isn’t on the screen.')
  return box
}
